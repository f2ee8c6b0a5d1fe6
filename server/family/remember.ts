import { isValidKey } from '../../src/util/dbKey'
import { isBranch, type MaybeValue } from '../../src/util/treeValue'
import { dict } from '../../src/util/value'
import type { User } from '../backend'
import { checkSizes } from '../write'
import { isMember, MAX_FAMILIES } from './access'
import { childDtPath } from './childDtz'
import { deleteChild, markOf } from './childz'
import type { Family } from './context'
import type { Store } from './store'

/** Tree values by path, as a phone last heard them. */
type Known = Record<string, MaybeValue>

/** What shows, after the database went back to a copy from before it, that somebody did join a family. */
export const membership = ({ signer, now }: Store, familyKey: string, uid: string): string =>
  signer.sign('member', { familyKey, uid, joinedDt: now() })

/**
 * Takes from a phone what the database has forgotten by going back to a copy: the user's families, and their profiles. It happens
 * before the phone hears anything, or it would erase on its side what is missing here. Records have their own way, the outgoing queue.
 */
export function remember(family: Family, user: User, known: Known, heardDt: (path: string) => number): void {
  const { uid } = user
  const { backend } = family
  const familyKeyz = known[`userz/${uid}/familyKeyz`]
  if (!isBranch(familyKeyz)) return
  backend.atomic(() => {
    for (const [familyKey, joined] of Object.entries(familyKeyz)) {
      if (!isValidKey(familyKey)) continue
      if (!isMember(backend.tree, familyKey, uid) && !comeBack(family, familyKey, uid, joined, known)) continue
      rememberProfiles(family, user, familyKey, known, heardDt(`familyz/${familyKey}/childz`))
      checkSizes(
        backend.tree,
        dict(['childz', 'deletedChildz', 'userz'].map((node) => [`familyz/${familyKey}/${node}`, true])),
      )
    }
  })
}

/** Lets somebody into a family again, which is made anew if it is gone. False for who has nothing to show for it. */
function comeBack(family: Family, familyKey: string, uid: string, joined: MaybeValue, known: Known): boolean {
  const { accounts, backend } = family
  const { tree } = backend
  const path = `familyz/${familyKey}`
  const claims = typeof joined === 'string' ? backend.signer.read('member', joined) : undefined
  const leftDt = Number(tree.get(`userz/${uid}/leftDtz/${familyKey}`) ?? 0)
  const hasJoined = claims?.familyKey === familyKey && claims.uid === uid && Number(claims.joinedDt) > leftDt
  const isMissing = !tree.has(path)
  // as ever, a family that isn't there can be made by anybody
  if (!hasJoined && !isMissing && tree.get(`${path}/userKey`) !== uid) return false
  if (tree.keys(`userz/${uid}/familyKeyz`).length >= MAX_FAMILIES) return false
  const changes: Known = { [`${path}/userKeyz/${uid}`]: true, [`userz/${uid}/familyKeyz/${familyKey}`]: joined }
  if (isMissing) {
    const owner = known[`${path}/userKey`]
    changes[`${path}/userKey`] = hasJoined && typeof owner === 'string' && accounts.find(owner) ? owner : uid
    changes[`${path}/cryptConfig`] = known[`${path}/cryptConfig`] ?? null
    if (known[`userz/${uid}/familySelfKey`] === familyKey && tree.get(`userz/${uid}/familySelfKey`) === null) {
      changes[`${path}/userSelfKey`] = uid
      changes[`userz/${uid}/familySelfKey`] = familyKey
    }
  }
  const config = `${path}/userz/${uid}`
  changes[config] = tree.get(config) ?? known[config] ?? null
  tree.update(changes)
  return true
}

/** Of two versions of a profile the later one stays; `heardDt` is when the phone's profiles were still the latest. */
function rememberProfiles(family: Family, user: User, familyKey: string, known: Known, heardDt: number): void {
  const { tree } = family.backend
  const path = `familyz/${familyKey}`
  for (const [childKey, child] of Object.entries(branch(known[`${path}/childz`]))) {
    if (!isValidKey(childKey) || !isBranch(child) || tree.has(`${path}/deletedChildz/${childKey}`)) continue
    const changedDt = Number(tree.get(childDtPath(familyKey, childKey)) ?? 0)
    if (tree.has(`${path}/childz/${childKey}`) && changedDt > heardDt) continue
    tree.update({ [`${path}/childz/${childKey}`]: child, [childDtPath(familyKey, childKey)]: heardDt })
  }
  for (const [childKey, child] of Object.entries(branch(known[`${path}/deletedChildz`]))) {
    if (!isValidKey(childKey) || tree.has(`${path}/deletedChildz/${childKey}`)) continue
    tree.update({ [`${path}/deletedChildz/${childKey}`]: markOf(child) })
    deleteChild(family, user, familyKey, childKey)
  }
}

const branch = (value: MaybeValue | undefined) => (isBranch(value) ? value : {})
