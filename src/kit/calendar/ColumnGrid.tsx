/*
 * Paints one colour over the whole day and a single band of the other across part of it, then
 * draws the dashed lines from 3 to 21 o'clock above both; neither midnight gets a line.
 */
import { memo } from 'react'
import { nightBeginEnd as defaultNight } from '~/client/constants'
import type { NightBeginEnd } from '~/model/childType'
import { DashedHorizontalLine, View } from '~/platform/ui'
import { uiStyle, useUi } from '~/ui/uiConfig'
import { hourz } from './GridLabels'
import { percent, toNightInfo } from './night'

interface Props {
  nightBeginEnd?: NightBeginEnd
  showGrid?: boolean
}

/** The ground of 24 hours: the night shaded, and a dashed line every three hours. Fills its parent. */
export const ColumnGrid = memo(function ColumnGrid({ nightBeginEnd = defaultNight, showGrid = true }: Props) {
  const { color } = useUi()
  const { isNightFirst, info } = toNightInfo(nightBeginEnd)
  // The band is whichever part touches neither midnight. A night from 19 to 7 makes the ground
  // night and the band day, from 7/24 to 19/24; one from 1 to 5 makes the band night.
  const [ground, band] = isNightFirst ? [color.whiteNight, color.whiteSurface] : [color.whiteSurface, color.whiteNight]
  return (
    <View style={[uiStyle.absoluteFill, { backgroundColor: ground }]}>
      {info && (
        <View style={[across, { top: percent(info.begin), bottom: percent(1 - info.end), backgroundColor: band }]} />
      )}
      {showGrid &&
        hourz
          .slice(1, -1)
          .map((hour) => (
            <DashedHorizontalLine
              key={hour}
              originRight
              color={color.grayLight}
              style={[across, { top: percent(hour / 24) }]}
            />
          ))}
    </View>
  )
})

const across = { position: 'absolute', left: 0, right: 0 } as const
