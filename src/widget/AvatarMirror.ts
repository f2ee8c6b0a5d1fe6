import { named } from '~/client/log'
import { childAvatarTintColorKey } from '~/kit/profile'
import { type Child, ChildType } from '~/model/childType'
import type { ChildAvatarz } from '~/model/userModel/mergedModelz'
import { resolvePhotoUri } from '~/native/photoFile'
import { platform } from '~/platform'
import type { Maybe } from '~/util/maybe'

const log = named('widget/AvatarMirror')

type Profilez = readonly (Pick<Child, 'key'> & { childTypeKey?: string })[]

/** Copies avatars into the store that the widgets read, and only when they have changed. */
export class AvatarMirror {
  private withPhoto: readonly string[] = []
  private profilezPrint = ''
  private photozPrint = ''
  private hasMigrated = false

  /** What isn't known is absent: while it loads, and after a log-out. */
  update(userKey: Maybe<string>, childzOrdered: Maybe<Profilez>, avatarz: Maybe<ChildAvatarz>): void {
    this.clearRemoved(avatarz ?? {})
    if (!userKey || !childzOrdered || !avatarz) return
    if (!this.hasMigrated) {
      this.hasMigrated = true
      migrateChildAvatarsToAppGroup({ userKey, childzOrdered, avatarz }).catch((error) =>
        log.error('migrate failed', error),
      )
    }
    const profilezPrint = JSON.stringify(childzOrdered.map((child) => [child.key, ChildType.of(child).key]))
    const photozPrint = JSON.stringify(avatarz)
    if (profilezPrint !== this.profilezPrint) void syncGenericMetaToAppGroup(childzOrdered)
    if (photozPrint !== this.photozPrint) void syncPhotoAvatarsToAppGroup(avatarz)
    this.profilezPrint = profilezPrint
    this.photozPrint = photozPrint
  }

  private clearRemoved(avatarz: ChildAvatarz): void {
    const removed = this.withPhoto.filter((childKey) => !avatarz[childKey]?.uri)
    this.withPhoto = Object.keys(avatarz).filter((childKey) => avatarz[childKey]?.uri)
    if (removed.length === 0) return
    // or the same photos, when they come back with the same user, would count as copied
    this.photozPrint = ''
    void forEach(removed, (childKey) => platform.sharedAvatars?.clearAvatar(childKey))
  }
}

/** Copies everything once for each user of this device. */
export async function migrateChildAvatarsToAppGroup(user: {
  userKey: string
  childzOrdered: Profilez
  avatarz: ChildAvatarz
}): Promise<{ ok: true; skipped: boolean; reason?: 'not_ready' | 'already_migrated' }> {
  if (!platform.sharedAvatars) return { ok: true, skipped: true, reason: 'not_ready' }
  const flag = `${user.userKey}.migrations.childAvatarsToAppGroup.v1`
  if ((await platform.prefs.get(flag)) === '1') return { ok: true, skipped: true, reason: 'already_migrated' }
  await syncGenericMetaToAppGroup(user.childzOrdered)
  await syncPhotoAvatarsToAppGroup(user.avatarz)
  await platform.prefs.set(flag, '1')
  return { ok: true, skipped: false }
}

const syncGenericMetaToAppGroup = (childzOrdered: Profilez) =>
  forEach(childzOrdered, (child, index) =>
    platform.sharedAvatars?.upsertGenericAvatar(child.key, ChildType.of(child).key, childAvatarTintColorKey(index)),
  )

const syncPhotoAvatarsToAppGroup = (avatarz: ChildAvatarz) =>
  forEach(
    Object.entries(avatarz),
    ([childKey, avatar]) =>
      avatar?.uri && platform.sharedAvatars?.upsertAvatar(childKey, resolvePhotoUri(avatar.uri), avatar.offset ?? null),
  )

/** Side by side; an avatar that fails keeps no other from its widget. */
async function forEach<T>(items: readonly T[], write: (item: T, index: number) => unknown): Promise<void> {
  for (const result of await Promise.allSettled(items.map(async (item, index) => write(item, index))))
    if (result.status === 'rejected') log.warn('an avatar did not reach the widgets', result.reason)
}
