/*
 * Shows text inputs in their plain, failing, read-only, multiline and inline forms, together with
 * the bars that assist them at the keyboard. An input and its bar find each other by a shared
 * native ID, so the two strings must match. The bars then change the same field that the input
 * shows.
 */
import { useState } from 'react'
import { ClearIav, EmailIav, SelectIav, TextareaEditor, TextEditor, TextEditorInline } from '~/component'
import { Group } from './Group'
import { useFields } from './useFields'

export function TextGallery() {
  const { field } = useFields({
    filled: 'Mia',
    note: 'Slept through the night.\nWoke up smiling.',
    nick: 'Mimi',
    weight: '3.4',
  })
  // Held apart from the weight's text: choosing another unit leaves the typed number as it is.
  const [unit, setUnit] = useState<string | null>('kg')
  // Kept in a variable because the input and its bar both need it; the bar appends to the current
  // text, or to '' when there is none.
  const email = field<string>('email', 'Email')
  const weight = field<string | null>('weight', 'Weight')
  return (
    <>
      <Group rows title="Texts">
        <TextEditor {...field<string>('name', 'Name')} />
        <TextEditor {...field<string>('filled', 'Filled')} />
        <TextEditor {...field<string>('wrong', 'Required')} error="Required" />
        <TextEditor
          {...email}
          autoCapitalize="none"
          inputAccessoryViewID={EmailIav.nativeID}
          keyboardType="email-address"
        />
        <TextEditor label="Read only" value="Can be selected" />
        <TextareaEditor {...field<string>('note', 'Note')} />
        <TextEditorInline {...field<string | null>('nick', 'Nickname')} inputAccessoryViewID={ClearIav.nativeID} />
        <TextEditorInline {...weight} inputAccessoryViewID="SelectWeightUnitIav" inputMode="decimal" />
      </Group>
      <ClearIav onClear={() => field('nick', '').onChange(null)} />
      <EmailIav onAppend={(text) => email.onChange((email.value ?? '') + text)} />
      <SelectIav
        accessibilityLabel="Unit"
        data={[{ value: 'kg' }, { value: 'lb' }, { value: 'lb oz' }]}
        nativeID="SelectWeightUnitIav"
        onChange={setUnit}
        onClear={() => weight.onChange(null)}
        value={unit}
      />
    </>
  )
}
