/*
 * Places three beating hearts and four still faces on a slide of fixed width. The places are
 * listed here and the drawings in the pictures module, and the two are matched by index, so both
 * lists must keep the same order and length. Each face is built of three one-colour layers, tinted
 * from the current theme.
 */
import { Image, ImageStack, View, type ViewStyle } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { facez, heartz } from './pictures'
import { loop, Slide } from './Slide'

/**
 * The left values are also the React keys, so they must differ. The two turns are degrees at rest
 * and at the height of a beat.
 */
const heartPlaces = [
  { left: 230, top: '6%', turn: [-5, 5] },
  { left: 44, top: '13%', turn: [0, -10] },
  { left: 258, top: '14%', turn: [0, 15] },
] as const
const facePlaces = [
  { left: 126, top: '13%', colorKey: 'profileYellow' },
  { left: 27, top: '25%', colorKey: 'profileGreen' },
  { left: 217, top: '26%', colorKey: 'profilePink' },
  { left: 98, top: '42%', colorKey: 'profileBlue' },
] as const

/** Everybody around the baby. */
export const SlideCaregiver = () => {
  const ui = useUi()
  return (
    <Slide label="Coordinate care with your entire family." style={{ alignSelf: 'center', width: 320 }}>
      {heartPlaces.map(({ left, top }, index) => (
        <View key={left} style={[{ left, position: 'absolute', top }, beats[index]]}>
          <Image source={heartz[index]} style={{ tintColor: ui.color.dustyRose }} />
        </View>
      ))}
      {facePlaces.map(({ colorKey, left, top }, index) => {
        // The cast holds because there are as many faces as places.
        const { base, bg, outline } = facez[index] as (typeof facez)[number]
        const layers = [
          { source: base, tintColor: ui.color.warmNeutral },
          { source: bg, tintColor: ui.color[colorKey] },
          { source: outline, tintColor: ui.color.uiGraphicOutline },
        ]
        return <ImageStack key={colorKey} layers={layers} style={{ left, position: 'absolute', top }} />
      })}
    </Slide>
  )
}

const beat = (scale: number, degrees: number) => ({ transform: [{ scale }, { rotate: `${degrees}deg` }] })
/**
 * The second heart grows to 1.4 while turning from 0 to -10 degrees in 500 ms, then goes back. The
 * first and last moments are equal, so the round repeats without a jump.
 */
const beats: readonly ViewStyle[] = heartPlaces.map(({ turn: [from, to] }) =>
  loop(1000, { 0: beat(1, from), 500: beat(1.4, to), 1000: beat(1, from) }),
)
