/*
 * Draws a group of switches as one block that can be dragged, and keeps no state of its own. A
 * switch reports its row's key and the handle reports touch and release, so the parent decides
 * what changes and passes new `rows` down.
 */
import { CheckboxEditor } from '~/component'
import { Image, View } from '~/platform/ui'
import { image } from '~/static'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import type { ConfigRow } from './trackConfigForm'

interface Props {
  rows: readonly ConfigRow[]
  /**
   * Gets the key alone, not the new value: the receiver flips what it holds, and may refuse, in
   * which case the row keeps its old `value`.
   */
  onSwitch: (key: string) => void
  /** It is being dragged. */
  isActive: boolean
  move: () => void
  moveEnd: () => void
}

/** The switches of one card of the activity tab; its first row carries the handle that moves it. */
export function ConfigCard({ isActive, move, moveEnd, onSwitch, rows }: Props) {
  const { color } = useUi()
  // A separator starts at the smaller indent of the two rows it parts: 54 between a type and its
  // first part (depths 0 and 1), 74 between two parts.
  return (
    <View
      style={[
        { backgroundColor: color.whiteSurface, marginTop: 16 },
        isActive && { ...raised, shadowColor: color.uiShadow },
      ]}
    >
      <Sep />
      {rows.map(({ depth = 0, key, label, value }, index) => (
        <View key={key}>
          {index > 0 && (
            <Sep style={{ marginLeft: 54 + 20 * Math.min(depth, rows[index - 1]?.depth ?? 0), width: 'auto' }} />
          )}
          <Row style={{ height: 60 }}>
            {index === 0 ? (
              <TouchableView accessibilityLabel={`Move ${label}`} onPressIn={move} onPressOut={moveEnd} style={handle}>
                <Image
                  source={image('symbol_drag')}
                  style={{ height: 20, tintColor: color.kuviBlueWhite, width: 20 }}
                />
              </TouchableView>
            ) : (
              <View style={{ width: 38 + 20 * depth }} />
            )}
            <CheckboxEditor
              label={label}
              onChange={() => onSwitch(key)}
              style={{ flex: 1, height: 60 }}
              testID={key}
              value={value}
            />
          </Row>
        </View>
      ))}
      <Sep />
    </View>
  )
}

/**
 * The width of 38 is also that of the spacer in the rows without a handle (38 + 20 * depth, so 58
 * at depth 1); change both together or the checkboxes no longer line up.
 */
const handle = { alignItems: 'flex-end', height: 44, justifyContent: 'center', touchAction: 'none', width: 38 } as const
const raised = { elevation: 8, shadowOffset: { height: 4, width: 0 }, shadowOpacity: 0.25, shadowRadius: 12 } as const
