/** What the timeline of one profile and that of two babies have in common. */
import { createElement, type ReactNode, type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import type { TrackTypeKey } from '~/commons/types'
import { type CalendarListRef, type ColumnRange, toKey, type VisibleDays } from '~/kit/calendar'
import { useShareCard } from '~/kit/share'
import type { ListedChild, NightBeginEnd } from '~/model/childType'
import type { ScreenProps } from '~/navigation'
import { backHandler } from '~/platform/ui'
import { useHistoryShare } from '~/session/provider'
import { toDayIndex } from '~/util/date'
import type { MatchTrackInfo } from '../filter/historyFilter'
import type { TrackDay } from './dayz'

/** From the tab, which keeps the place and the selection while one timeline gives way to the other. */
export interface TimelineProps extends ScreenProps<'/history'> {
  child: ListedChild
  /** What the profile records, in the user's order. */
  trackTypeKeyz: readonly TrackTypeKey[]
  matchTrackInfo: MatchTrackInfo
  nightBeginEnd: NightBeginEnd | undefined
  nowDt: Date
  /** The newest column in view. No state: the whole tab would be drawn again after each swipe. */
  scrollIndex: RefObject<number>
  selectedKey: string | null
  onChangeSelectedKey(key: string | null): void
  listRef: RefObject<CalendarListRef | null>
}

interface Options {
  trackDayz: readonly TrackDay[]
  onShowDay(columns: ColumnRange, isMoving: boolean): void
  /** Where the timeline opens unless a day is selected. */
  openAt: number
  /** Called when the picture is taken. */
  renderCard(): ReactNode
}

/** Follows links to a day, brings the selected day into view, lets Back close its summary, and lends the menu its card. */
export function useTimeline(props: TimelineProps, { onShowDay, openAt, renderCard, trackDayz }: Options) {
  const { listRef, navigation, nowDt, onChangeSelectedKey, scrollIndex, selectedKey } = props
  const selectedIndex = selectedKey ? trackDayz.findIndex(({ key }) => key === selectedKey) : -1
  const inView = useRef<ColumnRange>(null)

  const selectedDate = props.route.params?.selectedDate
  const followLink = useEffectEvent((date: string) => {
    const key = toKey(toDayIndex(new Date(date)))
    if (trackDayz.some((day) => day.key === key)) onChangeSelectedKey(key)
    navigation.setParams({ selectedDate: undefined })
  })
  useEffect(() => {
    if (selectedDate) followLink(selectedDate)
  }, [selectedDate])

  useEffect(() => {
    if (selectedIndex < 0) return
    const { first = selectedIndex, last = selectedIndex } = inView.current ?? {}
    if (selectedIndex < first || selectedIndex > last)
      listRef.current?.scrollToIndex({ index: selectedIndex, animated: false })
    return backHandler.add(() => {
      if (navigation.isFocused()) onChangeSelectedKey(null)
      return navigation.isFocused()
    })
  }, [selectedIndex, listRef, navigation, onChangeSelectedKey])

  const { offscreen, share } = useShareCard('Kuvi Baby Activity.png', createElement(Card, { renderCard }))
  const { setShare } = useHistoryShare()
  useEffect(() => {
    setShare(share)
    return () => setShare(null)
  }, [share, setShare])

  const list = {
    ref: listRef,
    nowDt,
    selectedKey,
    onChangeSelectedKey,
    initialScrollIndex: selectedIndex < 0 ? openAt : selectedIndex,
    tagBase: 'history',
    onViewableItemsChanged(visible: VisibleDays) {
      scrollIndex.current = visible.first
      inView.current = visible
      onShowDay(visible, true)
    },
    onMomentumScrollEnd(visible: VisibleDays) {
      onShowDay(visible, false)
    },
  }
  return { list, offscreen, selectedIndex }
}

const Card = ({ renderCard }: Pick<Options, 'renderCard'>) => renderCard()
