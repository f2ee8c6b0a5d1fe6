import { Fragment, useMemo } from 'react'
import type { Track, TrackTypeKey } from '~/commons/types'
import { MultiImage } from '~/component'
import { Text, View, type ViewProps } from '~/platform/ui'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import type { SummaryItem, SummaryItemz, TrackTypeSummary } from '~/track/types'
import { Sep } from '~/ui/Sep'
import type { Ui } from '~/ui/uiConfig'
import { useUi } from '~/ui/uiConfig'
import { number } from '~/util/format'
import { sortTrackTypeKeyz } from './sortTrackTypeKeyz'
import { sans, serif } from './text'

export interface DaySummaryProps extends ViewProps {
  /** The period; its end doesn't belong to it. */
  beginDts: number
  endDts: number
  /** Running timers count up to it. */
  nowDt: Date
  /** What may be shown, in the user's order. */
  trackTypeKeyz: readonly TrackTypeKey[]
  /** Absent while they are read. */
  trackz: readonly Track[] | null | undefined
}

/** The sums of a period, one section a type. */
export function DaySummary({ beginDts, endDts, nowDt, trackTypeKeyz, trackz, ...props }: DaySummaryProps) {
  const ui = useUi()
  const nowDts = nowDt.getTime()
  const sections = useMemo(
    () => trackz && toSections({ beginDts, endDts, nowDt: new Date(nowDts), trackTypeKeyz, trackz }, ui),
    [beginDts, endDts, nowDts, trackTypeKeyz, trackz, ui],
  )
  return (
    <View {...props}>
      {!sections && <Text style={[sans(ui, 16), centered]}>Loading…</Text>}
      {sections?.length === 0 && (
        <Text style={[serif(ui, 24), centered, { fontFamily: ui.fontFamily.serif, marginTop: 64 }]}>No activity</Text>
      )}
      {sections?.map((section, index) => (
        <Fragment key={section.type.key}>
          {index === 0 && <Sep />}
          <Section {...section} />
          <Sep />
        </Fragment>
      ))}
    </View>
  )
}

interface SectionData {
  type: TrackTypeItem
  count: number
  itemz: SummaryItemz
}

export function toSections(
  {
    beginDts,
    endDts,
    nowDt,
    trackTypeKeyz,
    trackz,
  }: Pick<DaySummaryProps, 'beginDts' | 'endDts' | 'nowDt' | 'trackTypeKeyz'> & { trackz: readonly Track[] },
  ui: Ui,
): SectionData[] {
  const window = { beginDt: new Date(beginDts), endDt: new Date(endDts) }
  const summaries = new Map<TrackTypeKey, TrackTypeSummary>()
  for (const track of trackz) {
    const old = summaries.get(track.trackTypeKey)
    const summary = TrackType.byKey[track.trackTypeKey]?.reduceSummary(old, track, nowDt, window) ?? {}
    summaries.set(track.trackTypeKey, { ...summary, count: (old?.count ?? 0) + 1 })
  }
  return sortTrackTypeKeyz(trackTypeKeyz).flatMap((key) => {
    const summary = summaries.get(key)
    const type = TrackType.byKey[key]
    return summary ? [{ type, count: summary.count ?? 0, itemz: type.extractSummaryItemz(summary, ui) }] : []
  })
}

function Section({ count, itemz, type }: { count: number; itemz: SummaryItemz; type: TrackTypeItem }) {
  const ui = useUi()
  const pill = ui.color[type.summaryColorKey ?? type.secondColorKey ?? type.colorKey]
  const pillText = ui.std.color[type.summaryTextColorKey ?? 'kuviBlueWhite']
  return (
    <View style={[section, { backgroundColor: ui.color.whiteSurface }]}>
      <MultiImage imageProps={type.getImageProps(ui)} style={{ height: 50, width: 50 }} />
      <View style={{ flex: 1, justifyContent: 'center', minWidth: 0 }}>
        <View style={{ alignItems: 'center', flexDirection: 'row' }}>
          <Text style={[serif(ui, 18), { flexShrink: 1, fontFamily: ui.fontFamily.serif }]}>{type.label}</Text>
          <View style={[pillBox, { backgroundColor: pill }]}>
            <Text style={[ui.style.sansSerifMd, { color: pillText, fontSize: 14 }]}>{number(count)}</Text>
          </View>
        </View>
        {Array.isArray(itemz) ? (
          <Items itemz={itemz} />
        ) : (
          <>
            <Text style={[sans(ui, 16), groupTitle]}>Breastfeed</Text>
            <Items itemz={itemz.breast} />
            <Text style={[sans(ui, 16), groupTitle, { marginTop: 20 }]}>Bottle feed</Text>
            <Items itemz={itemz.bottle} />
          </>
        )}
      </View>
    </View>
  )
}

const Items = ({ itemz }: { itemz: readonly SummaryItem[] }) => {
  const ui = useUi()
  return itemz.map(({ label, labelEnd, value }) => (
    <View key={`${label} ${labelEnd}`} style={{ flexDirection: 'row', gap: 4, marginTop: 2 }}>
      <Text numberOfLines={1} style={sans(ui, 16)}>
        {Array.isArray(value) ? value.join(' ') : value}
      </Text>
      <Text numberOfLines={1} style={[sans(ui, 16), { flexShrink: 1 }]}>
        {labelEnd}
      </Text>
    </View>
  ))
}

const centered = { padding: 16, textAlign: 'center' } as const
const section = { flexDirection: 'row', gap: 16, padding: 16 } as const
const pillBox = {
  borderRadius: 8,
  marginLeft: 8,
  minWidth: 24,
  paddingHorizontal: 8,
  paddingVertical: 1,
  alignItems: 'center',
} as const
const groupTitle = { fontWeight: 'bold', marginTop: 2 } as const
