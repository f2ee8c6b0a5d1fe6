import {
  BottomEditingField,
  Expand,
  InlineEditingField,
  LabeledRow,
  NavigateEditingField,
  VerticalEditingField,
} from '~/component'
import { Text, View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { Group } from './Group'
import { useFields } from './useFields'

export function FieldGallery() {
  const { color } = useUi()
  const { field } = useFields({ duration: '25m', amount: '120 mL' })
  const text = (size: number) => ({ color: color.kuviBlueWhite, fontSize: size })
  return (
    <>
      <Group rows title="Fields">
        <BottomEditingField {...field<string>('duration', 'Duration')}>
          <Text style={[text(16), { paddingBottom: 24, paddingTop: 8, textAlign: 'center' }]}>
            The input opens here
          </Text>
        </BottomEditingField>
        <BottomEditingField {...field<string>('empty', 'Start time')} />
        <InlineEditingField {...field<string>('amount', 'Amount')} info="Total of today">
          <Text style={text(16)}>Input</Text>
        </InlineEditingField>
        <NavigateEditingField label="Brand" onPress={() => {}} value="A rather long name of a formula brand" />
        <NavigateEditingField emptyLabel="Select" label="Medicine" onPress={() => {}} value={null} />
        <BottomEditingField {...field<string>('wrong', 'End time')} error="Must be after the start" value="3:05 PM" />
        <BottomEditingField label="Read only" value="Mar 5, 2025" />
        <LabeledRow
          label="A label that is far too long for its row"
          info="With a second line below it, which is long as well"
        >
          <Text style={text(16)}>12</Text>
        </LabeledRow>
      </Group>
      <Group title="Large field">
        <VerticalEditingField {...field<string>('large', 'Left')} info="Tap to change">
          <Text style={text(48)}>12:30</Text>
        </VerticalEditingField>
      </Group>
      <Group rows title="Sections">
        <Expand.WithState collapsed label="Closed at first">
          <View style={{ padding: 16 }}>
            <Text style={text(16)}>What it holds</Text>
          </View>
        </Expand.WithState>
        <Expand.WithState info="Press to close" label="Open at first">
          <View style={{ padding: 16 }}>
            <Text style={text(16)}>What it holds</Text>
          </View>
        </Expand.WithState>
        <Expand collapsed disabled label="Disabled" />
      </Group>
    </>
  )
}
