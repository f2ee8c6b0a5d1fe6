import { isBranch, type MaybeValue, sortedKeys } from '../src/util/treeValue'
import type { Snapshot } from './snapshot'

/**
 * Rules can't look through a list, so that they couldn't tell whether somebody is in one of my families, or has invited me into
 * one. So each commit notes who knows whom: `knownz/<user or invited address>/<whom they know>/<by which family>`.
 */
export function notePeople(store: Snapshot): void {
  const seen = new Set(
    store.writes.all().flatMap(([path]) => /^(?:familyz\/[^/]+(?=$|\/userKeyz)|familyInvitez\/[^/]+)/.exec(path) ?? []),
  )
  for (const path of seen) {
    const [root, key = ''] = path.split('/') as [string, string]
    const at = root === 'familyz' ? `${path}/userKeyz` : path
    const known = root === 'familyz' ? knownInFamily : knownByInvitation
    const before = new Set(known(key, store.before(at)))
    const after = new Set(known(key, store.tree.get(at)))
    const gone = [...before].filter((each) => !after.has(each)).map((each) => [each, null] as const)
    const come = [...after].filter((each) => !before.has(each)).map((each) => [each, true] as const)
    store.tree.update(Object.fromEntries([...gone, ...come]))
  }
}

const knownInFamily = (familyKey: string, userKeyz: MaybeValue): string[] => {
  const members = sortedKeys(userKeyz)
  return members.flatMap((who) => members.filter((whom) => whom !== who).map((whom) => knownPath(who, whom, familyKey)))
}

const knownByInvitation = (emailKey: string, invitez: MaybeValue): string[] =>
  isBranch(invitez)
    ? Object.entries(invitez).map(([familyKey, whom]) => knownPath(emailKey, String(whom), familyKey))
    : []

const knownPath = (who: string, whom: string, familyKey: string) => `knownz/${who}/${whom}/${familyKey}`
