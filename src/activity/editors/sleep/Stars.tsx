import { Image, View } from '~/platform/ui'
import type { ImageSource } from '~/static'
import type { ColorKey } from '~/ui/palette'
import { useUi } from '~/ui/uiConfig'

interface Props {
  colorKey: ColorKey
  count: number
  /** The timer has no button, and the row below it stands that much higher. */
  completed: boolean
}

/** A little night sky around the timer, clear of its digits and its button. */
export function Stars({ colorKey, completed, count }: Props) {
  const { color, style } = useUi()
  return (
    <View aria-hidden pointerEvents="none" style={style.absoluteFill}>
      {placesOf(completed ? 0 : BUTTON_HEIGHT)
        .slice(0, count)
        .map(({ size, ...place }) => (
          <Image
            key={place.top}
            source={stars}
            style={{ ...place, height: size, position: 'absolute', tintColor: color[colorKey], width: size }}
          />
        ))}
    </View>
  )
}

const BUTTON_HEIGHT = 52

const placesOf = (buttonHeight: number) => [
  { left: 22, size: 36, top: 12 },
  { right: 24, size: 44, top: 52 + buttonHeight },
  { left: 44, size: 24, top: 70 + buttonHeight },
]

const stars: ImageSource = {
  name: 'sleep_stars',
  width: 24,
  height: 24,
  svg: '<path d="M9 6Q10 13 17 14Q10 15 9 22Q8 15 1 14Q8 13 9 6ZM19 1Q19.5 4.5 23 5Q19.5 5.5 19 9Q18.5 5.5 15 5Q18.5 4.5 19 1Z" fill="currentColor"/>',
}
