import type { Family } from '../server/family/context'
import { DAY_MS } from '../server/http/limit'
import { KEPT_REPORTS, REPORTS_A_DAY } from '../server/reports'
import { createLimit } from './limits'
import type { Snapshot } from './snapshot'

/** The diagnostic reports that people send from the app: `reportz/<user>/<time>`, each as one text. */
export const createReports = (snapshot: Snapshot): Family['reports'] => ({
  add(uid, lines) {
    if (!createLimit(snapshot, 'reports', REPORTS_A_DAY, DAY_MS).allows(uid)) return false
    const { nowMs, tree } = snapshot
    const outdated = tree.keys(`reportz/${uid}`).slice(0, 1 - KEPT_REPORTS)
    for (const key of outdated) tree.update({ [`reportz/${uid}/${key}`]: null })
    tree.update({ [`reportz/${uid}/${nowMs}`]: JSON.stringify(lines) })
    return true
  },
  removeUser: (uid) => snapshot.tree.update({ [`reportz/${uid}`]: null }),
})
