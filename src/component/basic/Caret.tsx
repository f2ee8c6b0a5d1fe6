import { Image, View } from '~/platform/ui'
import { image } from '~/static'

interface Props {
  to: 'down' | 'up' | 'left' | 'right'
  color: string
}

/** The small arrow at the end of a row. */
export function Caret({ to, color }: Props) {
  return (
    <View style={to === 'left' || to === 'right' ? upright : flat}>
      <Image
        source={image('symbol_caretdown')}
        style={{ width: 22, height: 22, tintColor: color, transform: [{ rotate: turns[to] }] }}
      />
    </View>
  )
}

const turns = { down: '0deg', up: '180deg', left: '90deg', right: '-90deg' }
// the picture reaches beyond the box: its drawing fills only the middle
const flat = { width: 14, height: 6, alignItems: 'center', justifyContent: 'center' } as const
const upright = { ...flat, width: 6, height: 14 } as const
