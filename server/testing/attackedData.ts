import { join } from 'node:path'
import type { ReminderPlan } from '../../src/commons/reminder/schedule'
import { HOUR } from '../../src/util/date'
import { range } from '../../src/util/list'
import { dict } from '../../src/util/value'
import { Backend } from '../backend'
import { MAX } from '../limits'
import { Push } from '../push'
import { ScheduleStore } from '../reminder/ScheduleStore'
import type { Tree } from '../store/tree'
import { storeBenchFamilies } from './benchFamilies'
import { RICH } from './treeAttacks'

/** The people of one family, each of whom wants too much; and one more, with a family of their own, who doesn't. */
export const CROWD = 20
const LARGE = 100_000

/** A family that has as much of everything as may be. */
export async function storeAttackedData(dataDir: string): Promise<void> {
  await storeBenchFamilies(dataDir, CROWD + 1, 200)
  const backend = new Backend(join(dataDir, 'kuvi.db'))
  const { records, tree } = backend
  const people = range(CROWD).map((i) => `user${i}`)
  backend.atomic(() => {
    for (const uid of people)
      tree.update({ [`familyz/family0/userKeyz/${uid}`]: true, [`userz/${uid}/familyKeyz/family0`]: true })
    tree.update({
      'familyz/family0/childz/large': { name: 'Mia' },
      'userz/user0/_': dict(range(4000).map((i) => [`field${i}`, 'x'])),
    })
    const kept = { changedDt: 1, etag: '', createUserKey: 'user0', deleted: false }
    const put = (key: string, record: object) =>
      records.put('family0', key, { ...kept, json: JSON.stringify(record) }, 'large')
    const now = Date.now()
    for (const i of range(LARGE))
      put(`large${i}`, {
        type: 'FEED',
        feedType: 'BOTTLE',
        beginDt: now - i,
        childKey: 'large',
        note: 'as usual, a bit sleepy'.repeat(10),
      })
    for (const i of range(MAX.records)) put(`timer${i}`, { type: 'SLEEP', beginDt: now, childKey: 'large' })
  })
  backend.atomic(() => storeFamilies(tree))
  storeDevices(backend, people)
  await backend.close()
}

/** As many families as one account may have, each with as many people. */
function storeFamilies(tree: Tree) {
  const owner = `user${RICH}`
  // two are there already
  for (const f of range(MAX.families - 2)) {
    tree.update({ [`familyz/rich${f}/userKey`]: owner, [`userz/${owner}/familyKeyz/rich${f}`]: true })
    for (const uid of [owner, ...range(MAX.members - 1).map((i) => `other${i}`)])
      tree.update({ [`familyz/rich${f}/userKeyz/${uid}`]: true, [`userz/${uid}/familyKeyz/rich${f}`]: true })
  }
}

function storeDevices(backend: Backend, people: string[]) {
  const { sql } = backend
  const push = new Push(backend, undefined as never, undefined as never)
  push.close()
  const schedules = new ScheduleStore(sql)
  backend.atomic(() => {
    for (const uid of people)
      for (const i of range(MAX.pushDevices)) {
        const token = `${uid}-${i}`
        sql.run('insert into pushDevice (token, seenDt) values (?, ?)', token, Date.now())
        sql.run('insert into pushTopic (family, token, uid) values (?, ?, ?)', 'family0', token, uid)
        const subscription = { endpoint: `https://push.example.org/${token}`, keys: { auth: '', p256dh: '' } }
        const device = schedules.startAnew(uid, {
          subscription,
          device: token,
          timeZone: 'Europe/Berlin',
          alerts: [],
          plans: [],
        })
        for (const key of range(25)) schedules.putPlan(device.id, String(key), planOf(String(key)))
      }
  })
}

const planOf = (notificationKey: string): ReminderPlan => {
  const subject = { familyKey: 'family0', childKey: 'large' }
  const nightBeginEnd = { begin: { hours: 19 }, end: { hours: 7 } }
  return {
    ...subject,
    childName: 'Mia',
    trackTypeKeyz: ['FEED.BOTTLE'],
    reminder: { type: 'FEED_GAP_DAY', ...subject, duration: 3 * HOUR, nightBeginEnd, notificationKey },
  }
}
