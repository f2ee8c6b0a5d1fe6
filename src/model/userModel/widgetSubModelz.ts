/** Mirrors the signed-in user's state for the home screen's widgets, which run outside the app and read the app group's texts. */
import { named } from '~/client/log'
import { toDbObj } from '~/commons/dispatch'
import { allTrackGroupKeyz, allTrackTypeKeyz } from '~/commons/keyz'
import type { Track } from '~/commons/types'
import type { ChildzLastTrackz } from '~/model/familyModel/read/lastTrack'
import { SubModel } from '~/model/util'
import { lackOf, type ModelEmitter } from '~/model/util/observable'
import { appGroup } from '~/native/appGroup'
import { platform } from '~/platform'
import { type Dict, dict, mapValues } from '~/util/value'
import type { FamilyUserConfig } from './mergedModelz'

const log = named('model/userModel/widgetSubModelz')

interface Owner {
  readonly userKey: string
  childz(): ModelEmitter<readonly unknown[]>
  familyUserConfigz(): ModelEmitter<Dict<FamilyUserConfig>>
  childzLastTrackz(): ModelEmitter<ChildzLastTrackz>
}
interface Options {
  appGroupStorage: typeof appGroup
}

abstract class WidgetSubModel extends SubModel<Owner, Options> {
  declare readonly appGroupStorage: typeof appGroup
}

class WidgetUserSubModel extends WidgetSubModel {
  override async open(): Promise<void> {
    await this.appGroupStorage.setString('userKey', this.model.userKey)
  }

  override async close(clear?: boolean): Promise<void> {
    if (clear) await this.appGroupStorage.setString('userKey', null)
  }
}

/** Follows a model; every value is written as a few entries, and those that the next one lacks are removed. */
abstract class WidgetMirrorSubModel<V> extends WidgetSubModel {
  private off: (() => void) | undefined
  private isClosed = false
  private keyz: string[] = []
  private written: Promise<unknown> = Promise.resolve()

  protected abstract source(): ModelEmitter<V>
  /** Undefined and null remove an entry. */
  protected abstract toEntries(value: V): Dict<unknown>

  override async open(): Promise<void> {
    // the widgets still show what they were last sent, and somebody waits for the home screen
    void platform.host.afterFirstScreen().then(() => this.follow())
  }

  override async close(clear?: boolean): Promise<void> {
    this.isClosed = true
    this.off?.()
    if (clear) await this.setValue({})
  }

  private follow(): void {
    if (this.isClosed) return
    this.off = this.source().onValue((value) => {
      this.setValue(this.toEntries(value)).catch((error) => log.warn(this.constructor.name, error))
    })
  }

  private setValue(entries: Dict<unknown>): Promise<unknown> {
    const gone = this.keyz.filter((key) => !Object.hasOwn(entries, key))
    this.keyz = Object.keys(entries)
    const write = () =>
      Promise.all([
        ...Object.entries(entries).map(([key, value]) =>
          this.appGroupStorage.setString(key, value ? JSON.stringify(value) : null),
        ),
        ...gone.map((key) => this.appGroupStorage.setString(key, null)),
      ])
    // one after the other, or a write that is still on its way would outlive the clearing at log-out
    this.written = this.written.then(write, write)
    return this.written
  }
}

class WidgetChildzSubModel extends WidgetMirrorSubModel<readonly unknown[]> {
  protected override source() {
    return this.model.childz()
  }

  protected override toEntries(childz: readonly unknown[]) {
    return { [`childz_${this.model.userKey}`]: childz.length > 0 ? childz : null }
  }
}

class WidgetFamilyUserConfigzSubModel extends WidgetMirrorSubModel<Dict<FamilyUserConfig>> {
  protected override source() {
    return this.model.familyUserConfigz()
  }

  protected override toEntries(configz: Dict<FamilyUserConfig>) {
    const groupKeyz = (config: Pick<FamilyUserConfig, 'trackGroupConfig'> | undefined) =>
      config?.trackGroupConfig?.filter(([, on]) => on).map(([key]) => key)
    const entries = dict<unknown>()
    for (const [familyKey, config] of Object.entries(configz)) {
      entries[`trackTypeKeyz_${familyKey}`] = groupKeyz(config)
      for (const [childKey, own] of Object.entries(config.childz ?? {}))
        entries[`childTrackTypeKeyz_${childKey}`] = groupKeyz(own)
    }
    return entries
  }
}

const trackzKeyz: ReadonlySet<string> = new Set([...allTrackTypeKeyz, ...allTrackGroupKeyz])

class WidgetChildzLastTrackzSubModel extends WidgetMirrorSubModel<ChildzLastTrackz> {
  protected override source() {
    return this.model.childzLastTrackz()
  }

  protected override toEntries({ childzLastTrackz }: ChildzLastTrackz) {
    const toStored = (trackz: object) =>
      // a widget can't say that it is loading: before the first sync has ended, it would show an old record as the latest
      lackOf(trackz) === 'past'
        ? {}
        : Object.fromEntries(
            Object.entries(trackz)
              .filter(([key]) => trackzKeyz.has(key))
              .map(([key, track]: [string, Track]) => [key, { ...toDbObj(track), key: track.key }]),
          )
    return {
      [`childzLastTrackz_${this.model.userKey}`]: {
        childzLastTrackz: mapValues(childzLastTrackz, toStored),
        childzSyncKeyz: mapValues(childzLastTrackz, ({ prevSyncKey }) => prevSyncKey),
      },
    }
  }
}

export function toWidgetSubModelz(userModel: Owner): SubModel[] {
  const opts = { appGroupStorage: appGroup }
  return [
    new WidgetUserSubModel(userModel, opts),
    new WidgetChildzSubModel(userModel, opts),
    new WidgetFamilyUserConfigzSubModel(userModel, opts),
    new WidgetChildzLastTrackzSubModel(userModel, opts),
  ]
}
