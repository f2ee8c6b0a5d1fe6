import { LocalStorageMapModel } from '~/model/util'
import { deletePhoto } from '~/native/photoFile'
import { safeKey } from '~/util/dbKey'
import type { Dict } from '~/util/value'

/** A profile's picture, which stays on this device. */
export interface ChildAvatar {
  /** In the avatar photo scheme. */
  uri?: string
  /** Absent: in the middle, and just covering its frame. */
  offset?: CropOffset
}
/** How far the photo lies inside each edge of its square frame, by the frame's side: "-16.667%" reaches beyond it. */
export type CropOffset = { readonly [edge in 'top' | 'right' | 'bottom' | 'left']: `${number}%` }

export class FamilyChildAvatarzModel extends LocalStorageMapModel<Dict<ChildAvatar>> {
  constructor(familyKey: string, userKey: string) {
    super(`${safeKey(userKey)}.${safeKey(familyKey)}.childAvatar`)
  }

  async getChild(childKey: string): Promise<ChildAvatar | null> {
    return (await this.getItem(safeKey(childKey))) ?? null
  }

  /** Null forgets the picture. Its file is the caller's to delete. */
  async updateChild(childKey: string, avatar: ChildAvatar | null): Promise<void> {
    await this.setItem(safeKey(childKey), avatar)
  }

  override async close(clear?: boolean): Promise<void> {
    if (!clear) return
    const avatarz = Object.values(await this.get())
    await Promise.all(avatarz.map(async (avatar) => avatar?.uri && deletePhoto(avatar.uri)))
    await this.clear()
  }
}
