import { useEffect, useRef } from 'react'
import { type ColumnRange, DayHeader, DayHeaderSize, FitColumnsList, type FitColumnsListRef } from '~/kit/calendar'
import { PREGNANCY_LATE_TERM_END_WEEK, type PregnancyWeekActivity } from '~/model/familyModel/read/pregnancyWeek'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { range } from '~/util/list'

interface Props {
  /** Both may lie outside the strip. */
  currentWeek: number
  selectedWeek: number
  counts: readonly PregnancyWeekActivity[] | null
  onSelect(weekNum: number): void
}

const weeks = range(PREGNANCY_LATE_TERM_END_WEEK + 1)
/** That many earlier weeks stand beside the selected one when it is brought into view. */
const WEEKS_BEFORE = 4

/** The strip of all weeks. A dot marks those with entries. */
export function WeekSelector({ counts, currentWeek, onSelect, selectedWeek }: Props) {
  const { color, style } = useUi()
  const list = useRef<FitColumnsListRef>(null)
  const visible = useRef<ColumnRange>(null)
  useEffect(() => {
    // a week that was tapped stays under the finger; that of a saved entry may be far away
    const isAway = visible.current && (selectedWeek < visible.current.first || selectedWeek > visible.current.last)
    if (isAway) list.current?.scrollToIndex({ animated: false, index: selectedWeek - WEEKS_BEFORE })
  }, [selectedWeek])
  return (
    <FitColumnsList
      accessibilityLabel="Weeks"
      data={weeks}
      initialScrollIndex={selectedWeek - WEEKS_BEFORE}
      keyExtractor={String}
      numColumns={7}
      onViewableItemsChanged={(columns) => {
        visible.current = columns
      }}
      ref={list}
      renderItem={({ item: week }) => (
        <>
          <DayHeader
            date={String(week)}
            day="Wk"
            selected={week === selectedWeek}
            showDot={week !== currentWeek && counts?.some(({ weekNum }) => weekNum === week)}
            today={week === currentWeek}
          />
          <TouchableView
            accessibilityLabel={`Week ${week}`}
            aria-pressed={week === selectedWeek}
            onPress={() => onSelect(week)}
            style={style.absoluteFill}
            tagClick={`pregnancyWeek_${week}`}
            testID={`week_${week}`}
          />
        </>
      )}
      style={{ backgroundColor: color.whiteSurface, height: DayHeaderSize.dayHeight }}
    />
  )
}
