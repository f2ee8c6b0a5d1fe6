import type { Track, TrackForm } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { number } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import { DiaperColor, DiaperTexture } from '../enum/diaper'
import { joinErrors } from '../shared/formErrors'
import { joinComma, joinLine, joinNote } from '../shared/text'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, SectionHeader, SummaryItem, TrackTypeSummary } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

type CountField = 'diaperDryCount' | 'diaperPeeCount' | 'diaperPeePoopCount' | 'diaperPoopCount'
interface DiaperKind {
  label: string
  labelLower: string
  summaryCountKey: CountField
  /** The counts that add up to this kind's line of a day; a mixed change shows under wet and under dirty. */
  matchSummaryCountKeyz: readonly CountField[]
}

const DRY: DiaperKind = {
  label: 'Dry',
  labelLower: 'dry',
  summaryCountKey: 'diaperDryCount',
  matchSummaryCountKeyz: ['diaperDryCount'],
}
const PEE: DiaperKind = {
  label: 'Wet',
  labelLower: 'wet',
  summaryCountKey: 'diaperPeeCount',
  matchSummaryCountKeyz: ['diaperPeeCount', 'diaperPeePoopCount'],
}
const PEEPOOP: DiaperKind = {
  label: 'Mix',
  labelLower: 'mix',
  summaryCountKey: 'diaperPeePoopCount',
  matchSummaryCountKeyz: [],
}
const POOP: DiaperKind = {
  label: 'Dirty',
  labelLower: 'dirty',
  summaryCountKey: 'diaperPoopCount',
  matchSummaryCountKeyz: ['diaperPeePoopCount', 'diaperPoopCount'],
}

function toKind({ diaperTypeDry, diaperTypePee, diaperTypePoop }: TrackForm): DiaperKind | undefined {
  if (diaperTypePee) return diaperTypePoop ? PEEPOOP : PEE
  return diaperTypePoop ? POOP : diaperTypeDry ? DRY : undefined
}

export function toDiaperTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class DiaperTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
    readonly DiaperColor = DiaperColor
    readonly DiaperTexture = DiaperTexture
    override label = 'Diaper'
    override labelConfig = 'Diaper Changes'
    override labelOnboard = 'Diapers'
    override labelLast = 'Last change'
    override readonly colorKey = 'dandelion'
    override readonly colorIconBg = 'dandelionIcon'
    override readonly timelineColorKey = 'diaperTimeline'
    override readonly nav = '/activity/diaper'
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_diaper')

    constructor() {
      super('DIAPER')
    }

    formatType(track: TrackForm, field: 'label' | 'labelLower' = 'label'): string | undefined {
      return toKind(track)?.[field]
    }

    /** "Rash • Runny, Mushy • Green • Blowout" */
    formatDesc(track: TrackForm): string | undefined {
      if (!toKind(track)) return undefined
      return joinLine(
        track.diaperTypeRash && 'Rash',
        joinComma(...[...(track.poopTextureKeyz ?? [])].map((key) => DiaperTexture.byKey[key]?.label)),
        joinComma(...[...(track.poopColorKeyz ?? [])].map((key) => DiaperColor.byKey[key]?.label)),
        track.poopBlowout && 'Blowout',
      )
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      return joinErrors(super.formError(form, nowDt), { diaperType: toKind(form) ? undefined : 'required' })
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...super.toDetail(track, nowDt, ui, options),
        detail: this.formatType(track),
        note: joinNote(this.formatDesc(track), track.note),
      }
    }

    override toSectionHeader(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): SectionHeader {
      return {
        ...super.toSectionHeader(track, nowDt, ui, options),
        lastTotal: this.formatType(track, 'labelLower'),
      }
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      const field = toKind(track)?.summaryCountKey
      if (field) summary[field] = (summary[field] ?? 0) + 1
      return summary
    }

    override extractSummaryItemz(
      summary: TrackTypeSummary | undefined,
      ui: Ui,
      options?: DetailOptions,
    ): SummaryItem[] {
      return [DRY, PEE, PEEPOOP, POOP].flatMap(({ label, labelLower, matchSummaryCountKeyz }) => {
        const total = matchSummaryCountKeyz.reduce((sum, key) => sum + (summary?.[key] ?? 0), 0)
        return total ? [{ label, labelEnd: labelLower, value: number(total, { ...ui, ...options }) }] : []
      })
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return {
        ...super.watchConfig(spec),
        diaperTypeDry: spec.plain,
        diaperTypePee: spec.plain,
        diaperTypePoop: spec.plain,
      }
    }
  }
}
