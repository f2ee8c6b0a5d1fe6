/*
 * Shows the frames that editors are built in, filled with plain text instead of real inputs:
 * fields that open below, inline, by navigation or upright, and then sections that fold. Fields
 * spread from useFields share its state, while those with a literal label and value are fixed
 * samples. Empty, failing, read-only and overlong cases stand next to each other for comparison.
 */
import {
  BottomEditingField,
  Expand,
  InlineEditingField,
  LabeledRow,
  NavigateEditingField,
  VerticalEditingField,
} from '~/component'
import { View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { Group } from './Group'
import { useFields } from './useFields'

export function FieldGallery() {
  // Only these two fields start with a value. 'empty' and 'large' have none, and 'wrong' gets its
  // '3:05 PM' from a prop written after the spread, which therefore wins over the value from the
  // hook.
  const { field } = useFields({ duration: '25m', amount: '120 mL' })
  // Expand.WithState is given just its starting state, so those two sections can be opened and
  // closed; the plain Expand has collapsed fixed by its caller and is disabled too.
  return (
    <>
      <Group rows title="Fields">
        <BottomEditingField {...field<string>('duration', 'Duration')}>
          <Body center style={{ paddingBottom: 24, paddingTop: 8 }}>
            The input opens here
          </Body>
        </BottomEditingField>
        <BottomEditingField {...field<string>('empty', 'Start time')} />
        <InlineEditingField {...field<string>('amount', 'Amount')} info="Total of today">
          <Body>Input</Body>
        </InlineEditingField>
        <NavigateEditingField label="Brand" onPress={() => {}} value="A rather long name of a formula brand" />
        <NavigateEditingField emptyLabel="Select" label="Medicine" onPress={() => {}} value={null} />
        <BottomEditingField {...field<string>('wrong', 'End time')} error="Must be after the start" value="3:05 PM" />
        <BottomEditingField label="Read only" value="Mar 5, 2025" />
        <LabeledRow
          label="A label that is far too long for its row"
          info="With a second line below it, which is long as well"
        >
          <Body>12</Body>
        </LabeledRow>
      </Group>
      <Group title="Large field">
        <VerticalEditingField {...field<string>('large', 'Left')} info="Tap to change">
          <Body size={48}>12:30</Body>
        </VerticalEditingField>
      </Group>
      <Group rows title="Sections">
        <Expand.WithState collapsed label="Closed at first">
          <View style={{ padding: 16 }}>
            <Body>What it holds</Body>
          </View>
        </Expand.WithState>
        <Expand.WithState info="Press to close" label="Open at first">
          <View style={{ padding: 16 }}>
            <Body>What it holds</Body>
          </View>
        </Expand.WithState>
        <Expand collapsed disabled label="Disabled" />
      </Group>
    </>
  )
}
