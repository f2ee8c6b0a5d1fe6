import type { Track } from '~/commons/types'
import { Circle, Path, Svg, SvgText } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { type Layout, toPath } from './layout'

interface Props {
  accessibilityLabel: string
  layout: Layout
  selected: Track | undefined
}

/** The lines and dots of a growth chart, from back to front. */
export function Drawing({ accessibilityLabel, layout, selected }: Props) {
  const { curvez, dotz, height, markerz, width } = layout
  const { kuviBlueLight: ink, sunnyYellow, whiteWhite } = useUi().color
  const chosen = dotz.find(({ track }) => track === selected)
  return (
    <Svg accessibilityLabel={accessibilityLabel} height={height} width={width}>
      {markerz.map((marker) => (
        <Marker {...marker} bottom={height - 16} key={marker.word} />
      ))}
      {curvez.map(({ path, percent }) => (
        <Path
          d={path}
          key={percent}
          stroke={sunnyYellow}
          strokeLinecap="round"
          strokeWidth={percent === 50 ? 2 : 1}
          testID="curve"
        />
      ))}
      {dotz.length > 1 && <Path d={toPath(dotz)} stroke={ink} strokeLinecap="round" strokeWidth={2} />}
      {dotz.map(({ track, x, y }) => (
        <Circle cx={x} cy={y} fill={ink} key={track.key} r={4} stroke={ink} strokeWidth={2} />
      ))}
      {chosen && <Circle cx={chosen.x} cy={chosen.y} fill={whiteWhite} r={11} stroke={ink} strokeWidth={1} />}
    </Svg>
  )
}

/** A dashed line, and at its foot a word whose letters stand one above the other. */
function Marker({ bottom, side, word, x }: Layout['markerz'][number] & { bottom: number }) {
  const { color } = useUi()
  return (
    <>
      <Path d={`M${x} 0 V${bottom}`} stroke={color.grayLight} strokeDasharray="4 4" testID={word} />
      {[...word].map((letter, i) => (
        <SvgText
          fill={color.grayMedium}
          fontSize={LETTER}
          fontWeight="bold"
          // biome-ignore lint/suspicious/noArrayIndexKey: a letter is its place in the word
          key={i}
          x={side === 'left' ? x - 5 : x + 5}
          y={bottom - (word.length - 1 - i) * LETTER}
        >
          {letter}
        </SvgText>
      ))}
    </>
  )
}

const LETTER = 7
