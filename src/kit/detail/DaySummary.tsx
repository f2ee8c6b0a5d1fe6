/*
 * Adds up the records of a period by type and draws one section for each type that has any.
 * `toDaySections` folds the records into one running summary a type, then turns these into
 * sections in display order; `DaySummary` caches that result and chooses between the loading text,
 * the empty text and the list. `SummaryFrame`, `SummaryCount` and `SummaryItems` are exported, so
 * a change to their look or props also reaches whoever else draws with them.
 */
import { Fragment, type ReactNode, useMemo } from 'react'
import type { Track, TrackTypeKey } from '~/commons/types'
import { MultiImage } from '~/component'
import { View, type ViewProps } from '~/platform/ui'
import { TrackType, type TrackTypeItem } from '~/track/TrackType'
import type { SummaryItem, SummaryItemz, TrackTypeSummary } from '~/track/types'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { Body, Caption, EmptyText, Title } from '~/ui/text'
import type { Ui } from '~/ui/uiConfig'
import { useUi } from '~/ui/uiConfig'
import { number } from '~/util/format'
import { sortTrackTypeKeyz } from './sortTrackTypeKeyz'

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
  // The memo depends on the number, not on the `Date`: a new object for the same instant would
  // otherwise cause all sums to be computed again.
  const nowDts = nowDt.getTime()
  // Absent `trackz` passes through as it is and shows the loading text, whereas an empty list
  // gives an empty array and "No activity".
  const sections = useMemo(
    () => trackz && toDaySections({ beginDts, endDts, nowDt: new Date(nowDts), trackTypeKeyz, trackz }, ui),
    [beginDts, endDts, nowDts, trackTypeKeyz, trackz, ui],
  )
  return (
    <View {...props}>
      {!sections && (
        <Body center style={{ padding: 16 }}>
          Loading…
        </Body>
      )}
      {sections?.length === 0 && <EmptyText style={{ padding: 16 }}>No activity</EmptyText>}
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

/**
 * Records of types outside `trackTypeKeyz` are summed too, but get no section, since the last step
 * walks only the sorted keys.
 */
export function toDaySections(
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
    // Each type folds its own records: `old` is undefined at its first one, and later holds what
    // the previous call returned plus the count.
    const summary = TrackType.byKey[track.trackTypeKey]?.reduceSummary(old, track, nowDt, window) ?? {}
    // `count` stands after the spread so that it wins over one from the type's reducer. Three
    // records of a type give 1, 2, 3.
    summaries.set(track.trackTypeKey, { ...summary, count: (old?.count ?? 0) + 1 })
  }
  return sortTrackTypeKeyz(trackTypeKeyz).flatMap((key) => {
    const summary = summaries.get(key)
    const type = TrackType.byKey[key]
    // A type without records has no summary and is dropped here, so a section's count is at least
    // 1.
    return summary ? [{ type, count: summary.count ?? 0, itemz: type.extractSummaryItemz(summary, ui) }] : []
  })
}

function Section({ count, itemz, type }: SectionData) {
  return (
    <SummaryFrame type={type}>
      <Row>
        <Title style={{ flexShrink: 1 }}>{type.label}</Title>
        <SummaryCount count={count} type={type} />
      </Row>
      <SummaryItems itemz={itemz} />
    </SummaryFrame>
  )
}

/** A type's icon, and beside it what is said about it. */
export function SummaryFrame({ children, type }: { children: ReactNode; type: TrackTypeItem }) {
  const ui = useUi()
  return (
    <View style={[section, { backgroundColor: ui.color.whiteSurface }]}>
      <MultiImage imageProps={type.getImageProps(ui)} style={{ height: 50, width: 50 }} />
      <View style={{ flex: 1, justifyContent: 'center', minWidth: 0 }}>{children}</View>
    </View>
  )
}

export function SummaryCount({ count, type }: Pick<SectionData, 'count' | 'type'>) {
  const ui = useUi()
  // The first colour that the type defines wins, from the most specific to its main one.
  const pill = ui.color[type.summaryColorKey ?? type.secondColorKey ?? type.colorKey]
  return (
    <View style={[pillBox, { backgroundColor: pill }]}>
      <Caption style={{ color: ui.std.color[type.summaryTextColorKey ?? 'kuviBlueWhite'] }} weight="medium">
        {number(count)}
      </Caption>
    </View>
  )
}

/** With `hideEmpty`, a side of a combined feed that has no sums has no heading either. */
export function SummaryItems({ hideEmpty, itemz }: { hideEmpty?: boolean; itemz: SummaryItemz }) {
  // A plain list needs no headings; otherwise the sums come as an object with a breast and a
  // bottle side.
  if (Array.isArray(itemz)) return <Items itemz={itemz} />
  // The filter runs before the index is taken, so if only the bottle side is left it is first and
  // gets no extra space above.
  return [
    { title: 'Breastfeed', sums: itemz.breast },
    { title: 'Bottle feed', sums: itemz.bottle },
  ]
    .filter(({ sums }) => !hideEmpty || sums.length > 0)
    .map(({ sums, title }, index) => (
      <Fragment key={title}>
        <Body style={[groupTitle, index > 0 && { marginTop: 20 }]}>{title}</Body>
        <Items itemz={sums} />
      </Fragment>
    ))
}

/**
 * `label` and `labelEnd` together form the key, so the pair must be unique within a list. A value
 * in parts is joined by spaces: `['2', 'h']` reads "2 h".
 */
const Items = ({ itemz }: { itemz: readonly SummaryItem[] }) => {
  return itemz.map(({ label, labelEnd, value }) => (
    <View key={`${label} ${labelEnd}`} style={{ flexDirection: 'row', gap: 4, marginTop: 2 }}>
      <Body numberOfLines={1}>{Array.isArray(value) ? value.join(' ') : value}</Body>
      <Body numberOfLines={1} style={{ flexShrink: 1 }}>
        {labelEnd}
      </Body>
    </View>
  ))
}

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
