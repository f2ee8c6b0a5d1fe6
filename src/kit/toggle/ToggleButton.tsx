import type { ReactNode } from 'react'
import { getFontScale, View } from '~/platform/ui'
import { flattenStyle, omitStyle, partitionStyle, pickStyle, type Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { clamp } from '~/util/value'
import { GroupError } from './GroupError'
import { byState, type ToggleProps, toTouchable } from './ToggleProps'

export interface ToggleButtonProps extends ToggleProps {
  /** In place of the label. */
  children?: ReactNode
  /** Its `color` and `backgroundColor` are the two colours of the circle; they change places when it is on. */
  style?: Style
}

/** A large circle with a word in it. */
export function ToggleButton({ children, style, valueStyle, ...toggle }: ToggleButtonProps) {
  const ui = useUi()
  const on = toggle.value === true
  const own = flattenStyle([style, byState(valueStyle, on)]) ?? {}
  const accent = own.color ?? (on ? ui.color.kuviBlueLight : ui.color.kuviBlueWhite)
  const surface = own.backgroundColor ?? (on ? ui.std : ui).color.whiteSurface
  const size = 80 * clamp(getFontScale(), 1, 1.667)
  return (
    <TouchableView
      {...toTouchable(toggle)}
      style={[
        circle,
        {
          backgroundColor: on ? accent : surface,
          borderColor: accent,
          borderRadius: size / 2,
          height: size,
          width: size,
        },
        omitStyle(own, 'text', 'backgroundColor'),
      ]}
    >
      {children ?? (
        <Body center weight="medium" style={[pickStyle(own, 'text'), { color: on ? surface : accent }]}>
          {toggle.label}
        </Body>
      )}
    </TouchableView>
  )
}

export interface ToggleGroupProps {
  data: readonly ToggleButtonProps[]
  error?: ReactNode
  errorStyle?: Style
  /** Accepted and without effect: each button has a style of its own. */
  itemStyle?: Style
  /** What concerns the inside, such as its padding, is for the row of buttons. */
  style?: Style
}

/** A row of such circles with what is wrong with the choice. */
export function ToggleGroup({ data, error, errorStyle, style }: ToggleGroupProps) {
  const ui = useUi()
  const [outer, inner] = partitionStyle(style, 'outer')
  return (
    <View style={[{ backgroundColor: ui.color.whiteSurface, paddingVertical: 16 }, outer]}>
      <View style={[row, inner]}>
        {data.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an item is its position
          <ToggleButton key={index} testID={item.label} {...item} />
        ))}
      </View>
      <GroupError style={errorStyle}>{error}</GroupError>
    </View>
  )
}

const circle = { alignItems: 'center', borderWidth: 1, justifyContent: 'center', touchForeground: true } as const
const row = { flexDirection: 'row', flexWrap: 'wrap', gap: 16, justifyContent: 'center' } as const
