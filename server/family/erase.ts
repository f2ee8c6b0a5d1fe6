import { isBranch, type Value } from '../../src/util/treeValue'
import { guard } from '../guard'
import type { Steps } from '../steps'
import type { Family } from './context'
import { photoUriOf } from './leftPhotoz'

/**
 * Erasing the records of a profile or a family takes as long as they are many. What is to be erased is noted with what ends it, so it
 * is done to its end whoever hangs up, and after a restart.
 */
const ROOT = 'erasing'

/** There lies `true` for a family as a whole, or else one for each profile. */
export const erasingPath = (familyKey: string, childKey?: string): string =>
  `${ROOT}/${familyKey}${childKey === undefined ? '' : `/${childKey}`}`

type Needs = Pick<Family, 'backend' | 'photos' | 'send'>

/** Goes on with what an earlier run of the server, or a full disk, has left. */
export function eraseLeft(family: Family): void {
  const { log, tree } = family.backend
  for (const familyKey of tree.keys(ROOT))
    guard(log, 'erasing', () => family.inSteps(familyKey, erase(family, familyKey)))()
}

/** Whatever is noted for a family, and only while it still is: somebody else may have erased it to its end, and it be made anew since. */
export function* erase(family: Needs, familyKey: string): Steps {
  const { backend } = family
  const { records, tree } = backend
  const path = erasingPath(familyKey)
  if (tree.get(path) === true) {
    while (tree.get(path) === true && records.removeSome(familyKey)) yield
    backend.atomic(() => tree.update({ [path]: null }))
  } else for (const childKey of tree.keys(path)) yield* eraseProfile(family, familyKey, childKey)
  backend.after(() => backend.emptyLog())
}

/** Each record leaves a mark, which takes it from the phones, too. */
function* eraseProfile({ backend, photos, send }: Needs, familyKey: string, childKey: string): Steps {
  const { records, tree } = backend
  const deleteDt = backend.now()
  const json = JSON.stringify({ deleteDt })
  const path = erasingPath(familyKey, childKey)
  for (let after = ''; tree.has(path); yield) {
    const page = records.ofChild(familyKey, childKey, after)
    if (!page.length) break
    after = page.at(-1)?.[0] as string
    const erased = page.flatMap(([key, text]) => (text ? [{ key, before: JSON.parse(text) as Value }] : []))
    if (!erased.length) continue
    for (const { before } of erased) {
      const uri = isBranch(before) && photoUriOf(before)
      if (typeof uri === 'string') photos.removeByUri(familyKey, uri)
    }
    backend.atomic(() => {
      for (const { key } of erased) {
        const createUserKey = records.get(familyKey, key)?.createUserKey ?? ''
        records.put(familyKey, key, { json, changedDt: deleteDt, etag: '', createUserKey, deleted: true }, null)
      }
      backend.after(() => send(erased.map(({ key, before }) => ({ familyKey, key, before, value: { deleteDt } }))))
    })
  }
  backend.atomic(() => tree.update({ [path]: null }))
}
