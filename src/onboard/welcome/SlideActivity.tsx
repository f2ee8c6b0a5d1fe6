/*
 * Shows five sets of six tiles on one spot, with one set visible at a time. Each key in sets is
 * looked up by find, which gives Tile its picture and its label. The sets lie on top of each other
 * and are all mounted at once: only their opacity changes, by the endless animations in fades, so
 * no timer or state is involved. Without the animation the first set would show, and it is the
 * only one that screen readers meet.
 */
import type { TrackTypeKey } from '~/commons/types'
import { MultiImage } from '~/component'
import { StyleSheet, View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import type { FieldInfo, GetImageProps } from '~/track/types'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { loop, Slide } from './Slide'

/** Track types, and the measures of growth. */
const sets: readonly (readonly (TrackTypeKey | FieldInfo['key'])[])[] = [
  ['FEED.BOTTLE', 'SLEEP', 'MEDICAL.MEDICINE', 'PUMP', 'DIAPER', 'height'],
  ['weight', 'SLEEP', 'MEDICAL.MEDICINE', 'PUMP', 'DIAPER', 'MEDICAL.VACCINE'],
  ['weight', 'MEDICAL.MEDICINE', 'FEED.BREAST', 'FEED.SOLID', 'headSize', 'MEDICAL.VACCINE'],
  ['weight', 'SLEEP', 'FEED.BREAST', 'PUMP', 'headSize', 'MEDICAL.VACCINE'],
  ['FEED.BOTTLE', 'MEDICAL.MEDICINE', 'FEED.BREAST', 'FEED.SOLID', 'headSize', 'height'],
]

/** What can be recorded, six kinds at a time, dissolving into the next six. */
export const SlideActivity = () => {
  const ui = useUi()
  return (
    <Slide label="Keep track of the things you care about." style={{ justifyContent: 'center' }}>
      <View style={styles.stage}>
        {sets.map((keys, index) => (
          <View
            aria-hidden={index > 0}
            key={keys.join()}
            style={[ui.style.absoluteFill, styles.set, { opacity: index ? 0 : 1 }, fades[index]]}
          >
            {keys.map((key) => (
              <Tile {...find(key)} key={key} />
            ))}
          </View>
        ))}
      </View>
    </Slide>
  )
}

interface TileProps {
  getImageProps: GetImageProps
  label: string
  labelOnboard?: string
}

const Tile = ({ getImageProps, label, labelOnboard = label }: TileProps) => {
  const ui = useUi()
  return (
    <View style={styles.tile}>
      <MultiImage imageProps={getImageProps(ui, { baseTintColorKey: 'warmNeutral' })} style={styles.icon} />
      <Body numberOfLines={1} size={15} style={{ marginTop: 8 }}>
        {labelOnboard}
      </Body>
    </View>
  )
}

/**
 * Growth measures are tried first, among the fields of GROW: "height" is found there, while
 * "SLEEP" isn't and so is taken as a track type. A key that is neither fails at the destructuring.
 */
function find(key: string): TileProps {
  const measure = TrackType.byKey.GROW.fieldInfoz?.find((info) => info.key === key)
  const item = measure ?? TrackType.byKey[key as TrackTypeKey]
  const { getImageProps, label, labelOnboard } = item
  return {
    // Called on its item, because the destructuring above took the function away from it and it
    // would lose its "this".
    getImageProps: (ui, options) => getImageProps.call(item, ui, options),
    label,
    ...(labelOnboard && { labelOnboard }),
  }
}

/** Each set shows for 2.5 seconds and then takes half a second to give way. */
const STEP = 3000
const FADE = 500
const round = sets.length * STEP
const shown = { opacity: 1 }
const hidden = { opacity: 0 }
/**
 * The sets run the same round of 15000 ms, each 3000 behind the one before. Set 1 has a delay of
 * 3000 - 15000 = -12000, so it starts at moment 12000, hidden, and fades in from 14500 to 15000:
 * 2.5 seconds after the start, just as set 0 fades out. The delays are negative so that no set
 * waits, unanimated, for its turn.
 */
const fades = sets.map((_, index) =>
  loop(
    round,
    { 0: shown, [STEP - FADE]: shown, [STEP]: hidden, [round - FADE]: hidden, [round]: shown },
    index * STEP - round,
  ),
)

/**
 * Three tiles fill a row, so six make two rows: 2 * 104 of the 228 in height, with the other 20
 * between them.
 */
const styles = StyleSheet.create({
  icon: { height: 64, width: 64 },
  set: { alignContent: 'space-between', flexDirection: 'row', flexWrap: 'wrap' },
  stage: { alignSelf: 'center', height: 228, maxWidth: 360, width: '100%' },
  tile: { alignItems: 'center', height: 104, width: '33.33%' },
})
