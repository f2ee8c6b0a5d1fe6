import { tagWarn } from '~/client/crash'
import { named } from '~/client/log'
import { toDbObj } from '~/commons/dispatch'
import type { Track, TrackForm } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { VersionInfo } from '~/model/familyModel/read/lastTrack'
import type { TrackModel } from '~/model/familyModel/trackModel'
import { TrackType, type TrackTypeItem } from '~/track'
import { createAsyncQueue } from '~/util/async'
import { now } from '~/util/clock'
import { isValidKey } from '~/util/dbKey'
import { maxOf } from '~/util/value'
import { type Received, versionOf, type WatchChange } from './received'
import { layOver, trackFromWatchObj } from './WatchConversion'

const log = named('component/watch/WatchSync')

type WatchProfile = Pick<ListedChild, 'key' | 'familyKey'>
export type TrackOf = (profile: WatchProfile, trackKey: string) => Promise<TrackModel>

/**
 * Stores what was changed on the watch. One number says how far that has come, and the watch forgets everything up to it:
 * so changes are stored strictly in their order, and none after one that failed.
 */
export class WatchReader {
  /** Ahead of the stored one, which takes a moment to be read again. */
  private versionInfo: VersionInfo | null = null
  private readonly passes = createAsyncQueue()

  constructor(private readonly trackOf: TrackOf) {}

  /** Never fails: what could not be stored is tried again by the next call. */
  save(received: Received, childz: readonly WatchProfile[], stored: VersionInfo | null): Promise<void> {
    return this.passes
      .add(() => this.pass(received, childz, stored))
      .catch((error) => {
        log.error('WatchReader.save()', error)
        tagWarn(error)
      })
  }

  private async pass({ changez, deviceKey }: Received, childz: readonly WatchProfile[], stored: VersionInfo | null) {
    const applied = maxOf(versionOf(deviceKey, this.versionInfo), versionOf(deviceKey, stored))
    for (const change of changez) {
      const { childKey, entry, kind, trackKey, version } = change
      // the watch may name a family that the profile isn't in
      const profile = childz.find(({ key }) => key === childKey)
      if (version === undefined || !isValidKey(trackKey)) log.error(`invalidTrack ${JSON.stringify(entry)}`)
      else if (applied !== undefined && version <= applied)
        log.debug(`save ${kind} ${trackKey} outdated ${version} <= ${applied} skipped`)
      else if (!profile) log.error(`notFoundChild=${childKey} ${JSON.stringify(entry)}`)
      else await this.store(change, await this.trackOf(profile, trackKey), { deviceKey, version })
    }
  }

  private async store(change: WatchChange, model: TrackModel, versionInfo: VersionInfo): Promise<void> {
    if (change.kind === 'deletedTrack') await model.delete({ deleteDt: change.changeDt, versionInfo })
    else {
      const track = toTrack(change, await model.get(), model.userKey)
      if (!track) return
      await model.update(track, { source: 'watch', updateDt: change.changeDt, versionInfo })
    }
    this.versionInfo = versionInfo
    log.debug(`save ${change.kind} ${change.trackKey} done`)
  }
}

/** Nothing for what can never be stored, and must not hold up what follows. A record that an editor would refuse is still somebody's record. */
function toTrack(
  { entry, track: watchObj }: WatchChange,
  stored: Track | null,
  userKey: string,
): TrackForm | undefined {
  try {
    const edited = trackFromWatchObj(watchObj)
    if (!edited) throw new Error('not a kind of the watch')
    const track = stored ? layOver(stored, edited) : { createUserKey: userKey, ...edited }
    if (typeof toDbObj(track)?.beginDt !== 'number') throw new Error('no begin')
    const type: TrackTypeItem = TrackType.byKey[track.trackTypeKey]
    const formError = type.formError(track, now())
    if (formError) log.warn(`validationFailedTrack=${JSON.stringify(formError)} ${JSON.stringify(entry)}`)
    return track
  } catch (error) {
    log.error(`invalidTrack ${JSON.stringify(entry)}`, error)
    return undefined
  }
}
