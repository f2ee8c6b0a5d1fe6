import { isDatedByDay, ttKeyToTgKey } from '~/commons/keyz'
import { toStoredBeginDt } from '~/commons/trackTypeBase'
import type { ChildTypeKey, FeedTypeKey, Side, Track, TrackForm, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import type { LinkTarget } from '~/native/navLink'
import type { AnyEditorParams, EditorParams, RouteName, TrackEditorRoute } from '~/navigation/params'
import type { NavTarget } from '~/navigation/target'
import type { ColorKey, IconColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { assert } from '~/util/assert'
import type { Decimal } from '~/util/decimal'
import type { EnumItem } from '~/util/enum'
import { type DateTimeOptions, datetime, datetimeDate, dtToday, relToday } from '~/util/format'
import type { ErrorFieldz, FormErrorMap } from '~/util/formError'
import { isPresent } from '~/util/maybe'
import { getImageProps } from './getImageProps'
import type {
  DetailItem,
  DetailOptions,
  DetailRecord,
  ExtraConfig,
  FieldInfo,
  IconSpec,
  ImageLayer,
  ImagePropsOptions,
  NavContext,
  NavParams,
  SectionHeader,
  SummaryItemz,
  SummaryTrend,
  TrackTypeProps,
  TrackTypeSummary,
  TrendUnits,
  Window,
} from './types'
import {
  fromWatchObj,
  toWatchObj,
  type WatchFieldSpec,
  type WatchFields,
  type WatchObj,
  watchFieldSpec,
} from './watchSupport'

/**
 * The class that all track types derive from, on the item base of the catalogue, and its mixins. A type reads:
 *
 *     class DiaperTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
 *       constructor() { super('DIAPER') }
 *       override readonly colorKey = 'dandelion'
 *       override icons = layers('section/sectionicon_diaper')
 *       override toDetail(…) { return { ...super.toDetail(…), detail: … } }
 *     }
 *
 * Forms being edited pass through the same operations as records, hence `TrackForm` where a field may be missing.
 */
export function toTrackTypeBase(ItemBase: typeof EnumItem) {
  abstract class TrackTypeItem extends ItemBase {
    declare readonly key: TrackTypeKey
    readonly trackGroupKey: TrackGroupKey
    readonly childTypeKey: ChildTypeKey

    // ---- names
    abstract label: string
    /** In settings lists. */
    declare labelConfig?: string
    declare labelHistory?: string
    declare labelOnboard?: string
    declare labelEditor?: string
    /** Of the newest record, in a card's header. */
    labelLast = 'Last activity'

    // ---- look
    abstract readonly colorKey: ColorKey
    declare readonly colorIconBg?: IconColorKey
    /** Fallback of the colours in summaries and timelines. */
    declare readonly secondColorKey?: ColorKey
    declare readonly summaryColorKey?: ColorKey
    declare readonly summaryTextColorKey?: ColorKey
    declare readonly timelineColorKey?: ColorKey
    abstract icons: IconSpec
    /** Per amount field, the amount that fills a row's bar. */
    declare graphBase?: { bottleVolume?: number; breastVolume?: number; drinkVolume?: number; duration?: number }

    // ---- where records show
    /** Route of the editor. */
    abstract readonly nav: TrackEditorRoute
    /** Where "add" leads instead of the editor. */
    declare readonly navAdd?: RouteName
    declare inHistory?: boolean
    inToday = true
    /** The time is a date only. */
    readonly isBeginDtDateOnly: boolean
    declare historyTimelineMinSmall?: boolean
    /** False: a bar reaches from begin to end, a running one to now. */
    declare historyTimelineFixed?: boolean
    declare includeInHistoryNoteList?: boolean

    // ---- timers, in ms
    declare maxDuration?: number
    /** When a running timer gets a notice. */
    declare unstoppedTimerDuration?: number
    declare preventOverlap?: boolean
    declare errorFieldz?: ErrorFieldz

    declare fieldInfoz?: readonly FieldInfo[]
    declare extraConfigz?: readonly ExtraConfig[]

    /** Set by the mixins. */
    declare isPerChild?: boolean
    declare isWatch?: boolean
    declare feedTypeKey?: FeedTypeKey

    constructor(key: TrackTypeKey, { childTypeKey = 'CHILD', ...props }: TrackTypeProps = {}) {
      super(key, props)
      this.childTypeKey = childTypeKey
      this.trackGroupKey = ttKeyToTgKey(key)
      this.isBeginDtDateOnly = isDatedByDay(key)
      // rows hand it around as a plain function
      this.getImageProps = this.getImageProps.bind(this)
    }

    extractSummaryItemz(_summary: TrackTypeSummary | undefined, _ui: Ui, _options?: DetailOptions): SummaryItemz {
      return []
    }

    /** Field → error code, or nothing when the form can be saved. `overlap` is another record that takes the same time. */
    formError(form: TrackForm, nowDt: Date, _overlap?: Track, _options?: object): FormErrorMap | undefined {
      const errors: FormErrorMap = {}
      if (!form.beginDt) errors.beginDt = 'required'
      // a day may have begun where the entry was made, and not here yet
      else if (form.beginDt > nowDt && Number(toStoredBeginDt(form)) > Number(nowDt)) errors.beginDt = 'future'
      Object.assign(errors, photoError(form))
      return Object.keys(errors).length > 0 ? errors : undefined
    }

    /** The days that the record covers. */
    getDtz(track: Track): { beginDt: Date; endDt: Date } {
      return { beginDt: track.beginDt, endDt: track.beginDt }
    }

    getImageProps(ui: Ui, options?: ImagePropsOptions, icons?: Partial<IconSpec>): ImageLayer[] {
      return this._getImagePropsBase(ui, options, { ...this.icons, ...icons })
    }

    _getImagePropsBase(ui: Ui, options: ImagePropsOptions | undefined, icons: Partial<IconSpec>): ImageLayer[] {
      // not every theme has a shade of its own for icons
      const hasIconBg = this.colorIconBg && (options?.uiColor ?? ui.color)[this.colorIconBg]
      return getImageProps({ ...icons, bgTintColorKey: hasIconBg ? this.colorIconBg : this.colorKey }, ui, options)
    }

    getNavTarget(params: AnyEditorParams): NavTarget
    /** Without a profile it is good for a link only: opening that fills one in. */
    getNavTarget(params: Partial<EditorParams>): LinkTarget
    getNavTarget({ childKey, familyKey, passBeginDtOnSave, track, trackKey }: Partial<AnyEditorParams>): LinkTarget {
      return { routeName: this.nav, params: { childKey, familyKey, passBeginDtOnSave, track, trackKey } }
    }

    inChild(_track: Track | undefined, _childKey: string): boolean {
      return true
    }

    inDt(track: Track, beginDt: Date, endDt?: Date): boolean {
      return track.beginDt >= beginDt && (!endDt || track.beginDt < endDt)
    }

    /** Whether the record is a running timer. */
    isTimer(_track: TrackForm): boolean {
      return false
    }

    /** Adds a record to the sum of a period; the given sum is changed and given back. */
    reduceSummary(
      summary: TrackTypeSummary | undefined,
      _track: Track,
      _nowDt: Date,
      _window?: Window,
    ): TrackTypeSummary | undefined {
      return summary
    }

    toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return this.toDetailBase(track, nowDt, ui, options)
    }

    toDetailBase(track: Track, nowDt: Date, ui: Ui, options: DetailOptions = {}): DetailRecord {
      const format = this.isBeginDtDateOnly
        ? (options.fmtDateFn ?? options.fmtTimeFn ?? datetimeDate)
        : (options.fmtTimeFn ?? dtToday)
      return {
        colorKey: this.colorKey,
        getImageProps: options.noImage ? undefined : this.getImageProps,
        itemTypeLabel: this.label,
        label: format(track.beginDt, nowDt, { ...ui, yday: 'YD', ...options }),
        nav: this.nav,
        note: track.note,
        noteHint: Boolean(track.note),
        photo: track.photo,
        track,
        trackKey: track.key,
        trackTypeKey: track.trackTypeKey,
      }
    }

    /** For the lists of notes and photos. */
    toDetailNotePhoto(track: Track, nowDt: Date, ui: Ui, options: DetailOptions = {}): DetailRecord {
      const fmtTimeFn = options.fmtTimeFn ?? (this.isBeginDtDateOnly ? datetimeDate : datetime)
      const fullDate: DateTimeOptions = options.fmtTimeFn
        ? {}
        : { now: false, today: false, weekday: false, year: true }
      return {
        ...this.toDetailBase(track, nowDt, ui, options),
        label: fmtTimeFn(track.beginDt, nowDt, { ...fullDate, ...ui, yday: 'YD', ...options }),
        noteHint: false,
      }
    }

    /** What a card's header says about the type's last record. */
    toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return {
        trailing: this.labelLast,
        last: relToday(track.beginDt, nowDt, { ...ui, ...options, now: 'Just finished' }),
        lastItem: this.toDetail(track, nowDt, ui, options),
      }
    }

    /** The instant that places the record in a day, and in day or night, for the trends. */
    trendDt(track: Track): Date {
      return track.beginDt
    }

    watchConfig(spec: WatchFieldSpec): WatchFields {
      return {
        beginDt: spec.dt,
        childKey: spec.plain,
        createUserKey: spec.plain,
        key: spec.plain,
        note: spec.plain,
        photo: spec.obj,
        trackTypeKey: spec.plain,
        tz: spec.plain,
        userKey: spec.plain,
      }
    }

    // ---- operations that only some types have: callers that handle many types test for them first
    getNavParamsAdd?(context: NavContext, options: DetailOptions): NavParams | undefined
    getUnstoppedTimerBeginEndDt?(track: TrackForm): { beginDt: Date; endDt: Date } | undefined
    getEndDtWithMax?(track: TrackForm, nowDt?: Date): Date | undefined
    sideDuration?(
      sideBeginDt: Date | undefined,
      duration: number | undefined,
      nowDt?: Date,
      beginDt?: Date,
      endDt?: Date,
    ): number
    totalDuration?(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): number
    gteMaxDuration?(track: TrackForm, nowDt?: Date, beginDt?: Date, endDt?: Date): boolean
    hasError?(track: TrackForm, nowDt: Date): boolean
    formErrorInline?(form: TrackForm, nowDt: Date, overlap?: Track, shown?: FormErrorMap): FormErrorMap | undefined
    /** Ends the earlier of the two where the later begins, unless that is too late to be true. */
    fixTimerOverlap?(first: TrackForm, second: TrackForm): void
    totalVolume?(track: TrackForm): [Decimal, string] | undefined
    getDetailItemz?(track: TrackForm, ui: Ui): DetailItem[] | undefined
    getMedicalNote?(track: TrackForm, ui: Ui): string | undefined
    breastEndSide?(track: TrackForm | undefined): Side | undefined
    extractSummaryTrend?(summary: TrackTypeSummary | undefined, options?: TrendUnits): SummaryTrend
    toDetailTimer?(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord
    /** Growth names the measure second. */
    toHistoryDetail?(track: Track, ...args: RowArgs | [FieldInfo, ...RowArgs]): DetailRecord
    toSectionDetail?(track: Track, ...args: RowArgs | [FieldInfo, ...RowArgs]): DetailRecord | undefined
    toWatchObj?(track: TrackForm): WatchObj
    fromWatchObj?(watchObj: WatchObj): TrackForm
  }

  type TrackTypeClass = abstract new (key: TrackTypeKey, props?: TrackTypeProps) => TrackTypeItem

  const assertTrackType = (Base: TrackTypeClass) =>
    assert(
      Base === TrackTypeItem || Base.prototype instanceof TrackTypeItem,
      'the class must derive from TrackTypeItem',
    )

  /** For records that belong to one profile. */
  function PerChild(Base: TrackTypeClass): TrackTypeClass {
    assertTrackType(Base)
    abstract class PerChildItem extends Base {
      override isPerChild = true
      override inChild(track: Track | undefined, childKey: string): boolean {
        return isPresent(track) && track.childKey === childKey
      }
    }
    return PerChildItem
  }

  /** For the four kinds of feeding; the constructor needs `feedTypeKey`. */
  function FeedType(Base: TrackTypeClass): TrackTypeClass {
    assertTrackType(Base)
    abstract class FeedTypeItem extends Base {
      constructor(key: TrackTypeKey, props?: TrackTypeProps) {
        assert(props?.feedTypeKey, 'feedTypeKey is required')
        super(key, props)
      }
    }
    return FeedTypeItem
  }

  /** For records that the watch shows, with the fields that `watchConfig` lists. */
  function WatchSupport(Base: TrackTypeClass) {
    assertTrackType(Base)
    abstract class WatchItem extends Base {
      override isWatch = true
      override toWatchObj(track: TrackForm): WatchObj {
        return toWatchObj(this.watchConfig(watchFieldSpec), track)
      }
      override fromWatchObj(watchObj: WatchObj): TrackForm {
        return {
          ...fromWatchObj(this.watchConfig(watchFieldSpec), watchObj),
          trackGroupKey: this.trackGroupKey,
          trackTypeKey: this.key,
        }
      }
    }
    return WatchItem
  }

  return { TrackTypeItem: TrackTypeItem as TrackTypeClass, FeedType, PerChild, WatchSupport }
}

export type TrackTypeBase = ReturnType<typeof toTrackTypeBase>
export type TrackTypeItem = InstanceType<TrackTypeBase['TrackTypeItem']>

type RowArgs = [nowDt: Date, ui: Ui, options?: DetailOptions]

/** A photo that is not stored yet can't be referred to by a record. */
export function photoError({ photo }: TrackForm): FormErrorMap | undefined {
  if (photo?.error) return { photo: 'uploadError' }
  return photo?.uploading ? { form: 'photoUpload' } : undefined
}
