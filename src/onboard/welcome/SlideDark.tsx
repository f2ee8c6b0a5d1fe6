/*
 * Shows a moon, twinkling stars and one sample feeding as a card. The stars take their place and
 * their delay from the same row of sky, by index. Colours come from the theme around the slide,
 * and the card is rebuilt only when that theme changes.
 */
import { useMemo } from 'react'
import { Image, View } from '~/platform/ui'
import { Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { moon, starz } from './pictures'
import { loop, Slide } from './Slide'
import { sampleNow, toTrackPreviewz } from './samples'
import { TrackPreview } from './TrackPreview'

/**
 * Keep this to one record: the cards made from it share a fixed key.
 */
const records = [{ type: 'FEED', feedType: 'BOTTLE', bottleVolume: 60, beginDt: sampleNow.getTime() - 1 }]

/** Picture, when it begins to twinkle, and where it stands, in percent. */
const sky = [
  [0, 0.125, 91, 0],
  [1, 0, 6, 10],
  [0, 0.75, 65, 9],
  [0, 0.625, 81, 18],
  [1, 0.375, 86, 22],
  [0, 0.5, 22, 26],
  [1, 0.25, 15, 30],
  [0, 0.875, 75, 35],
] as const

/** The app at night. */
export function SlideDark() {
  const ui = useUi()
  const previewz = useMemo(() => toTrackPreviewz(records, sampleNow, ui), [ui])
  const tintColor = ui.color.charcoal
  return (
    <Slide label="Don’t wake the baby." style={{ alignItems: 'center', justifyContent: 'center' }}>
      {sky.map(([star, , left, top], index) => (
        <View key={left} style={[{ left: `${left}%`, position: 'absolute', top: `${top}%` }, twinkles[index]]}>
          <Image source={starz[star]} style={{ tintColor }} />
        </View>
      ))}
      <Image source={moon} style={{ tintColor }} />
      <Title size={21} style={{ color: tintColor, marginBottom: 24, marginTop: 8 }}>
        Dark Mode
      </Title>
      {previewz.map((preview) => (
        <TrackPreview {...preview} key="feed" />
      ))}
    </Slide>
  )
}

const bright = { opacity: 0.9 }
/**
 * The delay is a share of the 4000 ms round: 0.125 makes a star wait 500 ms, at full opacity,
 * before its first twinkle.
 */
const twinkles = sky.map(([, delay]) => loop(4000, { 0: bright, 2000: { opacity: 0.2 }, 4000: bright }, delay * 4000))
