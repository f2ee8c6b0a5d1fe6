/*
 * Scrolls a column of sample cards up and down without end, using two copies half a round apart.
 * The area and the first column are measured after layout, and the distance between start and end
 * goes into the CSS variable --travel. The keyframes are made once, when the module loads, and
 * read that variable, so a new size needs no new animation. Until both heights are known the
 * distance is zero and the columns only dissolve into each other.
 */
import { useMemo, useState } from 'react'
import type { TrackDbObj } from '~/commons/types'
import { type LayoutChangeEvent, LinearGradient, View, type ViewStyle } from '~/platform/ui'
import { scr, useUi } from '~/ui/uiConfig'
import { loop, Slide } from './Slide'
import { hrMins, mins, sampleNow, type TrackPreviewProps, toTrackPreviewz } from './samples'
import { TrackPreview } from './TrackPreview'

const before = (millis: number) => sampleNow.getTime() - millis
/**
 * Cards appear in this order, not by time. All begin less than 12 hours before noon, so on the
 * same day: the sleep runs from 7:20 to 10:40.
 */
const records: readonly TrackDbObj[] = [
  { type: 'SLEEP', beginDt: before(hrMins(4, 40)), endDt: before(hrMins(1, 20)) },
  { type: 'FEED', feedType: 'BOTTLE', bottleVolume: 65, beginDt: before(hrMins(1, 10)) },
  { type: 'PUMP', breastLeftVolume: 40, breastRightVolume: 40, beginDt: before(hrMins(6, 8)) },
  {
    type: 'FEED',
    feedType: 'BREAST',
    breastBeginSide: 'RIGHT',
    breastEndSide: 'LEFT',
    breastLeftDuration: mins(7),
    breastRightDuration: mins(8),
    beginDt: before(hrMins(4, 50)),
  },
  { type: 'DIAPER', diaperTypePee: true, beginDt: before(hrMins(1, 15)) },
  { type: 'MEDICAL.MEDICINE', beginDt: before(hrMins(9, 45)) },
]

/** A morning's entries, scrolling by: at its end one copy of them dissolves into the other, which stands at the beginning. */
export function SlideSchedule() {
  const ui = useUi()
  const [areaHeight, setAreaHeight] = useState(0)
  const [columnHeight, setColumnHeight] = useState(0)
  // Remembered, because each measured height draws the slide again.
  const previewz = useMemo(() => toTrackPreviewz(records, sampleNow, ui), [ui])
  // Brings the column's lower end to 48 above the area's: with an area of 400 and a column of 700
  // this is -396, and 48 + 700 - 396 = 352. A column that is shorter than the free space gets a
  // positive distance and moves down.
  const travel = areaHeight && columnHeight ? areaHeight - columnHeight - 2 * FADE : 0
  const height = (set: (height: number) => void) => (event: LayoutChangeEvent) => set(event.nativeEvent.layout.height)
  return (
    <Slide label="Stay on schedule with easy to compare logs." style={{ overflow: 'hidden' }}>
      <View
        onLayout={height(setAreaHeight)}
        style={[ui.style.absoluteFill, { '--travel': `${travel}px` } as ViewStyle]}
      >
        <Column onLayout={height(setColumnHeight)} previewz={previewz} style={scrolling[0]} />
        <Column hidden previewz={previewz} style={scrolling[1]} />
      </View>
      <LinearGradient colors={[ui.color.warmNeutral, ui.color.warmNeutral00]} style={[fade, { top: 0 }]} />
      <LinearGradient colors={[ui.color.warmNeutral00, ui.color.warmNeutral]} style={[fade, { bottom: 0 }]} />
    </Slide>
  )
}

interface ColumnProps {
  hidden?: boolean
  onLayout?: (event: LayoutChangeEvent) => void
  previewz: readonly TrackPreviewProps[]
  style: ViewStyle | undefined
}

/**
 * Both copies have the same cards, so only the first is measured, and the second is kept from
 * screen readers.
 */
const Column = ({ hidden = false, onLayout, previewz, style }: ColumnProps) => (
  <View aria-hidden={hidden} onLayout={onLayout} style={[column, { opacity: hidden ? 0 : 1 }, style]}>
    {previewz.map((preview, index) => (
      <TrackPreview
        {...preview}
        // biome-ignore lint/suspicious/noArrayIndexKey: the samples never change
        key={index}
        style={index % 2 ? { marginLeft: shift } : { marginRight: shift }}
      />
    ))}
  </View>
)

const FADE = 48
/**
 * A margin on one side moves a centred card by half its size: 20 on the right means 10 to the
 * left.
 */
const shift = scr(20, 10)
const column = { alignItems: 'center', left: 0, position: 'absolute', right: 0, top: FADE } as const
const fade = { height: FADE, left: 0, pointerEvents: 'none', position: 'absolute', right: 0 } as const

const at = (y: string, opacity: number) => ({ opacity, transform: `translateY(${y})` })
const end = 'var(--travel)'
/**
 * One copy rests, travels, rests and fades out by 7000, goes back unseen, and fades in again from
 * 13500.
 */
const moments = {
  0: at('0', 1),
  1000: at('0', 1),
  5500: at(end, 1),
  6500: at(end, 1),
  7000: at(end, 0),
  8000: at(end, 0),
  12500: at('0', 0),
  13500: at('0', 0),
  14000: at('0', 1),
}
/**
 * Half a round ahead, the second copy is at 13500 when the first is at 6500, so one fades in at
 * the beginning while the other fades out at the end.
 */
const scrolling = [loop(14000, moments), loop(14000, moments, -7000)]
