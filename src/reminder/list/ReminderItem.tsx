/*
 * Draws one row of the reminder list and reports what is done to it. It holds no state: whether
 * the switch is on comes from the row, and the callbacks get the whole row back, so the screen
 * does the saving, deleting and navigating. The kind's flags decide which controls appear.
 */
import { Switch, View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { KindRow } from '../KindRow'
import type { ReminderRow } from './rows'

interface Props {
  row: ReminderRow
  onPress(row: ReminderRow): void
  onChangeDisabled(row: ReminderRow, disabled: boolean): void
  onPressDelete(row: ReminderRow): void
}

/** A recurring reminder opens its editor and has a switch; a one-time reminder can only be deleted. */
export function ReminderItem({ onChangeDisabled, onPress, onPressDelete, row }: Props) {
  const ui = useUi()
  // A row without a disabled field counts as switched on.
  const { detail, disabled = false, getImageProps, kind, label, name } = row
  // The switch and the area around it share this. It goes by the row and ignores the switch's own
  // argument, so both ask for the same change until a new row arrives.
  const toggle = () => onChangeDisabled(row, !disabled)
  return (
    <View style={{ backgroundColor: ui.color.whiteSurface, flexDirection: 'row' }} testID="reminder">
      <KindRow
        detail={detail}
        imageProps={getImageProps(ui)}
        label={label}
        name={name}
        onPress={kind.canEdit ? () => onPress(row) : undefined}
        style={{ flex: 1, paddingRight: 0 }}
      />
      {kind.canDisable ? (
        // for fingers that miss the switch
        <TouchableView accessibilityRole="none" focusable={false} onPress={toggle} style={end}>
          <Switch
            accessibilityLabel={name ? `${label}, ${name}` : label}
            onValueChange={toggle}
            trackColor={{ true: ui.color.kuviBlueLight }}
            value={!disabled}
          />
        </TouchableView>
      ) : (
        <TouchableView accessibilityLabel={`Delete ${detail}, ${label}`} onPress={() => onPressDelete(row)} style={end}>
          <Body color="redError" weight="medium">
            Delete
          </Body>
        </TouchableView>
      )}
    </View>
  )
}

const end = { justifyContent: 'center', paddingLeft: 8, paddingRight: 16, touchColor: 'transparent' } as const
