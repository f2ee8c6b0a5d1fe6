import { View, type ViewProps } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { DAY, HOUR, MINUTE } from '~/util/date'
import { plural } from '~/util/format'
import { range } from '~/util/list'
import { clamp } from '~/util/value'
import { nightEdge } from '../basic/shadow'
import { Picker } from '../choice/Picker'

export interface DurationPickerProps extends Omit<ViewProps, 'style'> {
  /** In milliseconds; what is less than a minute is dropped. */
  value?: number | null
  onChange?: (value: number) => void
  maximumValue?: number
  style?: Style
  itemStyle?: Style
}

/** Hours and minutes, side by side. */
export function DurationPicker({
  accessibilityLabel,
  itemStyle,
  maximumValue,
  onChange,
  style,
  value,
  ...props
}: DurationPickerProps) {
  const ui = useUi()
  const maxHours = toMaxHours(maximumValue)
  const { hours, minutes } = toHoursMinutes(value, maxHours)
  const [pickerStyle, outer] = partitionStyle(style, 'backgroundColor', 'text')
  const look = {
    accessibilityLabel,
    style: [
      { backgroundColor: ui.color.grayExtraLight, color: ui.color.charcoal },
      box,
      nightEdge(ui),
      pickerStyle,
      itemStyle,
    ],
  }
  return (
    <View {...props} style={[{ backgroundColor: ui.color.whiteSurface }, row, outer]}>
      <Picker
        {...look}
        data={toItems(maxHours, 'hours', 'hour')}
        onChange={(next) => onChange?.(next * HOUR + minutes * MINUTE)}
        value={hours}
      />
      <Picker
        {...look}
        data={toItems(59, 'minutes', 'minute')}
        onChange={(next) => onChange?.(hours * HOUR + next * MINUTE)}
        value={minutes}
      />
    </View>
  )
}

/** Whole hours only: with an hour and a half at most, an hour and 59 minutes can still be chosen. */
export const toMaxHours = (maximum: number | undefined): number =>
  maximum && maximum > 0 && maximum < DAY ? Math.floor(maximum / HOUR) : 23

export function toHoursMinutes(value: number | null | undefined, maxHours: number): { hours: number; minutes: number } {
  const minutes = Math.floor(clamp(value, 0, maxHours * HOUR + 59 * MINUTE) / MINUTE)
  return { hours: Math.floor(minutes / 60), minutes: minutes % 60 }
}

const toItems = (max: number, many: string, one: string) =>
  range(max + 1).map((count) => ({ label: `${count}${char.nbsp}${plural(count, many, one)}`, value: count }))

const row = { flexDirection: 'row', gap: 8 } as const
const box = { borderRadius: 8, flex: 1 } as const
