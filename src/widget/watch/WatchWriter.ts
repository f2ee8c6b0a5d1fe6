import { tagWarn } from '~/client/crash'
import { named } from '~/client/log'
import { childAvatarTintColorKey } from '~/kit/profile'
import type { ListedChild } from '~/model/childType'
import type { ChildzLastTrackz } from '~/model/familyModel/read/lastTrack'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { FamilyUserConfig } from '~/model/userModel/mergedModelz'
import { platform } from '~/platform'
import { toError } from '~/util/toError'
import { type Dict, mapValues } from '~/util/value'
import { versionOf } from './received'
import { childToWatchObj, lastTrackzToWatchObj } from './WatchConversion'

const log = named('component/watch/WatchSync')
const LAST_TAG = 2 ** 28

export interface PhoneState {
  userKey: string
  /** The profile of the baby tabs. */
  childKey: string
  childz: readonly ListedChild[]
  lastTrackz: ChildzLastTrackz
  familyUserConfigz: Dict<FamilyUserConfig>
}

/** Sends the watch all that it shows, whole each time: it only ever gets the latest context. */
export class WatchWriter {
  constructor(private cacheBustTag = 0) {}

  sendSignedIn({ userKey, childKey, childz, lastTrackz, familyUserConfigz }: PhoneState, deviceKey: string | null) {
    return this.send({
      childKey,
      childz: childz.map((child, index) => ({ ...childToWatchObj(child), tintKey: childAvatarTintColorKey(index) })),
      childUserConfigz: Object.fromEntries(
        childz.map((child) => [child.key, FamilyUserConfigKeyz.from(familyUserConfigz[child.familyKey], child)]),
      ),
      childzLastTrackz: mapValues(lastTrackz.childzLastTrackz, lastTrackzToWatchObj),
      userKey,
      version: versionOf(deviceKey, lastTrackz.versionInfo) ?? null,
    })
  }

  /** With a tag of its own, since the system doesn't deliver a context that equals the last one. */
  sendSignedOut() {
    this.cacheBustTag = this.cacheBustTag < LAST_TAG ? this.cacheBustTag + 1 : 0
    return this.send({ userKey: null, _cacheBustTag: this.cacheBustTag })
  }

  /** Never fails, and doesn't try again: the next change sends everything anyway. */
  private async send(context: Record<string, unknown>): Promise<void> {
    try {
      await platform.watch?.updateApplicationContext(context)
    } catch (cause) {
      const what = `updateApplicationContext user=${Boolean(context.userKey)}`
      log.error(`sync ${what}`, cause)
      tagWarn(new Error(`WatchWriter ${what}: ${toError(cause).message}`, { cause }))
    }
  }
}
