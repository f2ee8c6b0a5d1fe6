import { tagSecret as markSecret } from '~/client/tag'
import { Image, View } from '~/platform/ui'
import { image } from '~/static'
import type { Style } from '~/ui/style'
import { type Ui, useUi } from '~/ui/uiConfig'
import type { TrackColor } from './data'

export interface RadioMarkProps {
  value: boolean
  disabled?: boolean
  /** No plus sign while it is off. */
  hideAddIcon?: boolean
  trackColor?: Partial<TrackColor>
  tagSecret?: boolean
  style?: Style
}

/** The circle with a check or a plus. */
export function RadioMark({ tagSecret, style, ...props }: RadioMarkProps) {
  const ui = useUi()
  const { icon, look } = radioLook(ui, props)
  return (
    <View ref={tagSecret ? markSecret : undefined} style={[look, style]}>
      {icon}
    </View>
  )
}

export function radioLook(ui: Ui, { value, disabled, hideAddIcon, trackColor }: RadioMarkProps) {
  const { grayLight, kuviBlueLight, whiteSurface } = ui.color
  const track = { true: kuviBlueLight, false: kuviBlueLight, ...trackColor }
  if (value)
    return {
      look: { ...circle, backgroundColor: disabled ? grayLight : track.true },
      icon: (
        <Image
          source={checkImage}
          style={{ height: 20, width: 20, tintColor: disabled ? whiteSurface : ui.std.color.whiteSurface }}
        />
      ),
    }
  return {
    look: { ...circle, backgroundColor: disabled ? grayLight : whiteSurface, borderColor: track.false, borderWidth: 1 },
    icon: hideAddIcon ? null : (
      <Image source={addImage} style={{ height: 20, width: 20, tintColor: disabled ? whiteSurface : track.false }} />
    ),
  }
}

const checkImage = image('symbol_check')
const addImage = image('symbol_add')
const circle = { alignItems: 'center', borderRadius: 15, height: 30, justifyContent: 'center', width: 30 } as const
