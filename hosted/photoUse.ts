import { createHash } from 'node:crypto'
import type { Photo } from '../server/photo/photo'
import { KEEP_MS, type PhotoUse as ServersPhotoUse, uriOf } from '../server/store/photoUse'
import { isBranch } from '../src/util/treeValue'
import { isObject } from '../src/util/value'
import type { Snapshot } from './snapshot'

/**
 * Which photos the families' records show, and since when the others lie here without one: `recordz/<family>/photoz/<photo>/<record>`
 * and `recordz/<family>/unshownz/<photo>`. A photo is named by the hash of its address, since people's texts aren't keys.
 */
export class PhotoUse implements Omit<ServersPhotoUse, 'removeFamily'> {
  constructor(private readonly store: Snapshot) {}

  isShown(familyKey: string, name: string): boolean {
    return this.store.tree.has(`recordz/${familyKey}/photoz/${markOf(uriOf(familyKey, name))}`)
  }

  outdated(familyKey: string, names: string[]): string[] {
    const { nowMs, tree } = this.store
    const shown = new Set(tree.keys(`recordz/${familyKey}/photoz`))
    const path = `recordz/${familyKey}/unshownz`
    const unshownz = tree.get(path)
    return names.filter((name) => {
      const mark = markOf(uriOf(familyKey, name))
      const sinceDt = isBranch(unshownz) ? unshownz[mark] : undefined
      if (shown.has(mark) !== (sinceDt === undefined))
        tree.update({ [`${path}/${mark}`]: shown.has(mark) ? null : nowMs })
      return !shown.has(mark) && sinceDt !== undefined && Number(sinceDt) <= nowMs - KEEP_MS
    })
  }

  hasEnded(familyKey: string, name: string): boolean {
    const sinceDt = this.store.tree.get(unshownPath(familyKey, name))
    return sinceDt !== null && Number(sinceDt) <= this.store.nowMs - KEEP_MS
  }

  startAnew(familyKey: string, name: string): void {
    const path = unshownPath(familyKey, name)
    if (this.store.tree.has(path)) this.store.tree.update({ [path]: null })
  }
}

/** Of the object in the file storage. */
export const nameOf = ({ familyKey, name }: Photo): string => `photo/${familyKey}/${name}`

const unshownPath = (familyKey: string, name: string) =>
  `recordz/${familyKey}/unshownz/${markOf(uriOf(familyKey, name))}`

const markOf = (uri: string): string => createHash('sha256').update(uri).digest('base64url')

/** Written with each record for the photo that it shows, and taken away with `null`. */
export function photoMark(
  familyKey: string,
  key: string,
  json: string,
  shown: true | null,
): Record<string, true | null> {
  const record: unknown = JSON.parse(json)
  const uri = isObject(record) && isObject(record.photo) ? record.photo.uri : undefined
  return typeof uri === 'string' ? { [`recordz/${familyKey}/photoz/${markOf(uri)}/${key}`]: shown } : {}
}
