import { type KeyboardEvent, useRef, useState, type WheelEvent } from 'react'
import { named } from '~/client/log'
import { FillAspectRatio } from '~/component'
import type { CropOffset } from '~/model/familyModel/familyChildz/avatarz'
import { type GestureResponderEvent, Image, StyleSheet, View, type ViewStyle } from '~/platform/ui'
import type { Size } from '~/util/size'
import { coverInsets, Gesture, type Insets, type Motion, moved, still, toInsets, toOffset } from './crop'

const log = named('account/component/ImageCrop')

interface Props {
  /** An address that a view can draw. */
  uri: string | undefined
  value: CropOffset | undefined
  /** At the end of each gesture. */
  onChange: (offset: CropOffset) => void
}

/** A photo behind a round hole, to be moved and zoomed by fingers, the wheel or keys. Fills the room that it is given. */
export function ImageCrop({ onChange, uri, value }: Props) {
  const [frame, setFrame] = useState<Size>({ height: 0, width: 0 })
  const [loaded, setLoaded] = useState<Size & { of: string | undefined }>()
  const photo = loaded?.of === uri ? loaded : undefined
  const side = Math.min(frame.height, frame.width)
  const placed = photo && side > 0 ? (value ? toInsets(value, side) : coverInsets(photo, side)) : undefined
  const { handlers, motion } = useMotion((done) => placed && onChange(toOffset(moved(placed, side, done), side)))
  const insets: Insets | undefined = placed && motion ? moved(placed, side, motion) : placed
  const square = { height: side, left: (frame.width - side) / 2, top: (frame.height - side) / 2, width: side }
  return (
    <View
      {...handlers}
      aria-label="Photo. Drag or use the arrow keys to move it; pinch or use plus and minus to zoom."
      onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}
      role="application"
      style={[stage, { backgroundColor: photo ? '#777' : '#fff' }]}
      focusable
      testID="imageCrop"
    >
      <View style={[inert, square]}>
        <View style={[StyleSheet.absoluteFill, insets]} testID="imageCrop!photo">
          {uri && (
            <Image
              onError={({ nativeEvent }) => log.error('Image.getSize', nativeEvent.error)}
              onLoad={({ nativeEvent: { source } }) => setLoaded({ ...source, of: uri })}
              source={{ uri }}
              style={{ height: '100%', width: '100%' }}
            />
          )}
        </View>
      </View>
      <View style={[inert, StyleSheet.absoluteFill]}>
        <FillAspectRatio style={{ backgroundColor: MASK, flex: 1 }}>
          <View style={{ borderRadius: side, boxShadow: `0 0 0 ${side}px ${MASK}`, flex: 1, margin: 2 } as ViewStyle} />
        </FillAspectRatio>
      </View>
    </View>
  )
}

/** `motion` is that of the running gesture. One that the system interrupts leaves no trace. */
function useMotion(onDone: (motion: Motion) => void) {
  const gesture = useRef<Gesture>(null)
  const [motion, setMotion] = useState<Motion | null>(null)
  const sample = ({ nativeEvent }: GestureResponderEvent) => {
    gesture.current?.sample(nativeEvent.touches)
    setMotion(gesture.current?.motion ?? null)
  }
  const end = () => {
    gesture.current = null
    setMotion(null)
  }
  const handlers = {
    onStartShouldSetResponder: () => true,
    onResponderTerminationRequest: () => false,
    onResponderGrant() {
      gesture.current = new Gesture()
    },
    onResponderStart: sample,
    onResponderMove: sample,
    onResponderEnd: sample,
    onResponderRelease() {
      if (gesture.current) onDone(gesture.current.motion)
      end()
    },
    onResponderTerminate: end,
    onWheel: ({ deltaY }: WheelEvent) => onDone({ ...still, scal: Math.exp(-deltaY / 500) }),
    onKeyDown({ key }: KeyboardEvent) {
      const step = keySteps.get(key)
      if (step) onDone({ ...still, ...step })
    },
  }
  return { handlers, motion }
}

const keySteps = new Map<string, Partial<Motion>>([
  ['ArrowLeft', { dx: 10 }],
  ['ArrowRight', { dx: -10 }],
  ['ArrowUp', { dy: 10 }],
  ['ArrowDown', { dy: -10 }],
  ['+', { scal: 1.1 }],
  ['=', { scal: 1.1 }],
  ['-', { scal: 1 / 1.1 }],
])

const MASK = '#00000077'
const stage = { cursor: 'pointer', flex: 1, overflow: 'hidden', touchAction: 'none', userSelect: 'none' } as ViewStyle
const inert = { pointerEvents: 'none', position: 'absolute' } as const
