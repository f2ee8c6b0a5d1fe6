import { useCallback } from 'react'
import {
  type CalendarColumn,
  type CalendarHeaderInfo,
  TimeIndicator,
  TimelineItem,
  TimelineList,
  type TimelineListProps,
} from '~/kit/calendar'
import { StyleSheet, View } from '~/platform/ui'
import { Caption } from '~/ui/text'
import { uiStyle, useUi } from '~/ui/uiConfig'
import { fromDayIndex, toDayIndex } from '~/util/date'
import { age, ageToTheDay } from '~/util/format'
import type { TrackDay } from '../timeline/dayz'
import { type Baby, BabyAvatar } from './Baby'

export const COMPARE_COLUMNS = 4

export interface CompareTimelineListProps extends TimelineListProps {
  baby: Baby
  compareBaby: Baby
  days: readonly TrackDay[]
  /** The compared baby's day of the same age for each of `days`. */
  compareDays: readonly TrackDay[]
  isSocialShare?: boolean
}

/** Days of life, each with the compared baby on the left and the baby on show on the right. */
export function CompareTimelineList({
  baby,
  compareBaby,
  compareDays,
  isSocialShare,
  ...props
}: CompareTimelineListProps) {
  const { matchTrackInfo, nowDt } = props
  const { dark } = useUi().config

  const renderHeader = useCallback(
    ({ dateDts }: CalendarHeaderInfo) => (
      <>
        <Caption
          allowFontScaling={false}
          // the blue is too faint for a text on the dark ground
          color={dark ? 'kuviBlueWhite' : 'kuviBlueLight'}
          numberOfLines={1}
          size={isSocialShare ? 12 : 14}
          style={uiStyle.actionText}
        >
          {ageToTheDay(baby.birthDate, new Date(dateDts))}
        </Caption>
        <View style={styles.avatars}>
          <BabyAvatar baby={compareBaby} />
          <BabyAvatar baby={baby} />
        </View>
      </>
    ),
    [baby, compareBaby, dark, isSocialShare],
  )

  const renderDay = useCallback(
    ({ index, item }: CalendarColumn<TrackDay>) => {
      const half = ({ birthDate, name }: Baby, { dayIndex, trackInfoz }: TrackDay) => (
        <TimelineItem
          {...{ dayIndex, matchTrackInfo, nowDt, trackInfoz }}
          name={[name, age(birthDate, fromDayIndex(dayIndex), { longAge: true })].join(', ')}
        />
      )
      const compareDay = compareDays[index]
      return (
        <View style={styles.halves}>
          <View style={[styles.half, styles.faint]}>{compareDay && half(compareBaby, compareDay)}</View>
          <View style={styles.half}>
            {half(baby, item)}
            {item.dayIndex === toDayIndex(nowDt) && (
              <TimeIndicator colorKey="kuviBlueLight" left={7} nowDt={nowDt} right={-9} />
            )}
          </View>
        </View>
      )
    },
    [baby, compareBaby, compareDays, matchTrackInfo, nowDt],
  )

  return (
    <TimelineList
      {...props}
      axisNightBackground
      monthLabel="Age"
      numColumns={COMPARE_COLUMNS}
      pressWholeColumn
      renderItem={renderDay}
      renderItemHeader={renderHeader}
      todayColorKey="kuviBlueLight15"
    />
  )
}

const styles = StyleSheet.create({
  avatars: { flexDirection: 'row', justifyContent: 'space-between', maxWidth: 66, minWidth: 58, width: '80%' },
  halves: { flex: 1, flexDirection: 'row', justifyContent: 'space-between', marginHorizontal: 14 },
  half: { width: '45%' },
  faint: { opacity: 0.6 },
})
