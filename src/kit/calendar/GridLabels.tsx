import { memo, useState } from 'react'
import { type LayoutChangeEvent, View } from '~/platform/ui'
import { Caption } from '~/ui/text'
import { isSmallScreen, uiStyle, useUi } from '~/ui/uiConfig'
import { hourParts } from '~/util/format'
import { percent } from './night'

/** The marks of a day, from midnight to midnight. */
export const hourz = [0, 3, 6, 9, 12, 15, 18, 21, 24]

/** The hours beside a timeline. Fills its parent. */
export const GridLabels = memo(function GridLabels() {
  const { locale } = useUi()
  const [isLow, setLow] = useState(false)
  // while it is hidden it has no height
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => layout.height && setLow(layout.height < LOW)
  return (
    <View aria-hidden onLayout={measure} style={uiStyle.absoluteFill}>
      {hourz
        .filter((hour) => !(isSmallScreen || isLow) || hour % 6 === 0)
        .map((hour) => {
          const { label, meridiem } = locale.timeHour24 ? hourParts(hour, { hour24Zero: false }) : twelveHourParts(hour)
          return (
            <View key={hour} style={[{ position: 'absolute', right: 6, alignItems: 'flex-end' }, place(hour)]}>
              <Caption size={12} lineHeight={LINE} allowFontScaling={false}>
                {label}
              </Caption>
              {meridiem !== '' && (
                <Caption size={10} lineHeight={LINE} allowFontScaling={false}>
                  {meridiem}
                </Caption>
              )}
            </View>
          )
        })}
    </View>
  )
})

const LINE = 12
/** Below this height, 3 and 9 o'clock would run into the two lines of midnight. */
const LOW = 8 * (3 + 2.5 * LINE)

/** The number stands on its line; those of midnight stay inside. */
const place = (hour: number) =>
  hour === 0 ? { top: 3 } : hour === 24 ? { bottom: 3 } : { top: percent(hour / 24), marginTop: -LINE / 2 }

const twelveHourParts = (hour: number) => ({
  label: String(hour % 12 || 12),
  meridiem: hour % 6 ? '' : hour % 24 < 12 ? 'AM' : 'PM',
})
