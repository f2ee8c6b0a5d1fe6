/*
 * Shows the buttons, radio buttons and header parts of the component kit side by side in their
 * variants, for looking at and trying out. Two pieces of local state make the samples respond: a
 * count of presses and one on/off value.
 */
import { useState } from 'react'
import { Activity, Badge, Button, HeaderButton, HeaderTitle, InfoButton, RadioButton } from '~/component'
import { View } from '~/platform/ui'
import { image } from '~/static'
import { Row } from '~/ui/Row'
import { useUi } from '~/ui/uiConfig'
import { Group, Loose } from './Group'

export function ButtonGallery() {
  const { color } = useUi()
  // Most samples raise this one count, but only the first button shows it: 'Save' at 0, which is
  // falsy, then 'Pressed 1'.
  const [count, setCount] = useState(0)
  // Shared by the first two radio buttons. The second shows and reports the opposite, so a true
  // from it sets this to false and the pair never shows both as chosen.
  const [on, setOn] = useState(true)
  // The disabled button gets this handler too, so a press that came through would show in the
  // first button's label. The second InfoButton and the header's Save get none, which shows how
  // they look without a handler.
  const press = () => setCount(count + 1)
  return (
    <>
      <Group title="Buttons">
        <View style={{ gap: 12, marginHorizontal: 16 }}>
          <Button label={count ? `Pressed ${count}` : 'Save'} onPress={press} testID="button" />
          <Button disabled label="Save" onPress={press} />
          <Button label="Copy Error Message" onPress={press} secondary />
          <Button label="Add a caregiver" onPress={press} secondary style={{ borderWidth: 1 }} />
        </View>
      </Group>
      <Group title="Small buttons">
        <Loose>
          <Button.Image
            accessibilityLabel="Add"
            imageProps={{ source: image('symbol_add') }}
            onPress={press}
            style={{ borderRadius: 24 }}
          />
          <Button.Image
            accessibilityLabel="Edit"
            imageProps={{ source: image('symbol_edit') }}
            onPress={press}
            secondary
            style={{ borderRadius: 24, borderWidth: 1 }}
          />
          <RadioButton accessibilityLabel="On" onChange={setOn} value={on} />
          <RadioButton accessibilityLabel="Off" onChange={(value) => setOn(!value)} value={!on} />
          <RadioButton accessibilityLabel="Disabled, on" disabled value />
          <RadioButton accessibilityLabel="Disabled, off" disabled />
          <InfoButton label="Details" onPress={press} />
          <InfoButton label="Disabled" />
          <View style={{ backgroundColor: color.dandelionDark, borderRadius: 8, height: 32, width: 32 }}>
            <Badge />
          </View>
        </Loose>
      </Group>
      <Group title="Header">
        <Row justify="space-between" style={{ backgroundColor: color.whiteSurface, height: 56, paddingHorizontal: 8 }}>
          <HeaderButton label="Cancel" onPress={press} style={{ color: color.kuviBlueLight }} />
          <HeaderTitle style={{ fontSize: 17, fontWeight: '500' }} subtitle="Today" tintColor={color.kuviBlueWhite}>
            Diaper
          </HeaderTitle>
          <HeaderButton label="Save" style={{ color: color.kuviBlueLight, disabledColor: color.charcoal50 }} />
        </Row>
      </Group>
      <Activity label="Joining…" />
    </>
  )
}
