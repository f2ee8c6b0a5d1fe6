import { pushKey } from '~/util/dbKey'
import { omit } from '~/util/value'
import type { Outside } from '../../shared/outside'
import { type Fields, fieldsOf } from './records'

const device = { id: 'watch', model: 'Browser', name: 'Watch beside the app', osVersion: '1' }

/** The watch's side of the exchange: it numbers its changes, and sends each again and again until the app says that it has it. */
export class WatchApp {
  private openDt: number | undefined

  constructor(private readonly outside: Outside) {}

  wear(on: boolean): void {
    if (on) this.outside.sendWatchContext({ ...this.sent, device })
    this.outside.setWatch({ paired: on, watchAppInstalled: on, reachable: on, complicationEnabled: on })
  }

  pick(childKey: unknown): void {
    this.outside.sendWatchMessage({ childKey })
  }

  add(profile: Fields, track: Fields): void {
    const tz = Intl.DateTimeFormat().resolvedOptions().timeZone
    this.update(profile, pushKey(), { beginDt: Date.now(), tz, ...track })
  }

  update(profile: Fields, trackKey: string, track: Fields): void {
    this.change('updatedTrackz', profile, trackKey, { track, updateDt: Date.now() })
  }

  delete(profile: Fields, trackKey: string): void {
    this.change('deletedTrackz', profile, trackKey, { deleteDt: Date.now() })
  }

  private get sent(): Fields {
    return fieldsOf(this.outside.watch.receivedApplicationContext)
  }

  private change(list: 'updatedTrackz' | 'deletedTrackz', profile: Fields, trackKey: string, entry: Fields): void {
    const { sent } = this
    const applied = Number(this.outside.watch.applicationContext?.version ?? 0)
    const version = Math.max(Number(sent.version) || 0, applied) + 1
    const waiting = (entries: unknown) =>
      Object.fromEntries(
        Object.entries(omit(fieldsOf(entries), [trackKey])).filter(
          ([, each]) => Number(fieldsOf(each).version) > applied,
        ),
      )
    const lists = { updatedTrackz: waiting(sent.updatedTrackz), deletedTrackz: waiting(sent.deletedTrackz) }
    lists[list][trackKey] = { ...entry, childKey: profile.key, familyKey: profile.familyKey, version }
    this.openDt ??= Date.now()
    this.outside.sendWatchContext({ device, ...sent, ...lists, version, lastOpenDt: this.openDt })
  }
}
