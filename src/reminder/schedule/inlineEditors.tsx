/** Times and lengths of time that are typed in place. */
import type { ReactNode } from 'react'
import { type FormFields, NumberInput } from '~/component'
import { useBeforeTyping } from '~/component/field/useBeforeTyping'
import type { Digits } from '~/component/number/numberText'
import { inlineFocusStyle } from '~/component/number/QuantityEditor'
import { useFocusFollowsEditing } from '~/component/text/useFocusFollowsEditing'
import { View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import type { TimePartial } from '~/util/date'
import { twoDigits } from '~/util/text'
import type { HoursMinutes } from './scheduleForm'
import { hour12Of, inOtherHalf, isPm, withHour12, withHour24, withMinute } from './typedTime'

type Fields = Pick<FormFields<object>, 'editing' | 'onEditing'>
interface Props<Value> {
  fields: Fields
  /** The row's place in the schedule. */
  index: number
  /** For screen readers. */
  label: string
  value: Value
  onChange(value: Value): void
}

export function TimeEditorInline({
  error,
  fields,
  index,
  label,
  onChange,
  value,
}: Props<TimePartial> & { error: boolean }) {
  const { color, locale } = useUi()
  const is24 = locale.timeHour24
  const hourName = `scheduleTimePartialz_${index}_h`
  // on its way to "15", a "1" is an hour of the half that stood there
  const [before, hold] = useBeforeTyping(value, fields.editing[hourName] === true)
  const half = isPm(value) ? 'PM' : 'AM'
  return (
    <Outline error={error}>
      <EditorInlineNumberInput
        accessibilityLabel={`${label}, hour`}
        digits={{ ...digits, max: 23 }}
        fields={fields}
        name={hourName}
        onChange={(typed) => {
          hold()
          onChange((is24 ? withHour24 : withHour12)(before, typed))
        }}
        placeholder={is24 ? '00' : '1'}
        value={is24 ? twoDigits(value.hours) : hour12Of(value)}
      />
      <Body aria-hidden style={{ marginHorizontal: 1 }}>
        :
      </Body>
      <EditorInlineNumberInput
        accessibilityLabel={`${label}, minute`}
        digits={{ ...digits, max: 59 }}
        fields={fields}
        name={`scheduleTimePartialz_${index}_m`}
        onChange={(typed) => onChange(withMinute(value, typed))}
        placeholder="00"
        value={twoDigits(value.minutes)}
      />
      {!is24 && (
        <TouchableView
          accessibilityLabel={`${label}, ${half}`}
          onPress={() => onChange(inOtherHalf(value))}
          style={[cell, { borderLeftColor: color.grayLight, borderLeftWidth: 1, minWidth: 46 }]}
          testID={`scheduleTimePartialz_${index}_half`}
        >
          <Body weight="medium">{half}</Body>
        </TouchableView>
      )}
    </Outline>
  )
}

/** Gives the numbers as they are typed: their bounds are the owner's. */
export function DurationEditorInline({ fields, index, label, onChange, value }: Props<HoursMinutes>) {
  const minutesName = `sleepDurationz_${index}_1`
  // what the minutes add to the hours shows once their field is left
  const [[hours], hold] = useBeforeTyping(value, fields.editing[minutesName] === true)
  const [, minutes] = value
  return (
    <Outline>
      <EditorInlineNumberInput
        accessibilityLabel={`${label}, hours`}
        digits={{ ...digits, max: 23 }}
        fields={fields}
        name={`sleepDurationz_${index}_0`}
        onChange={(typed) => onChange([Number(typed), minutes])}
        placeholder="0"
        unit="h"
        value={hours}
      />
      <EditorInlineNumberInput
        accessibilityLabel={`${label}, minutes`}
        digits={{ ...digits, maxWhol: 3 }}
        fields={fields}
        name={minutesName}
        onChange={(typed) => {
          hold()
          onChange([hours, Number(typed)])
        }}
        placeholder="0"
        unit="m"
        value={minutes}
      />
    </Outline>
  )
}

function Outline({ children, error }: { children: ReactNode; error?: boolean }) {
  const { color } = useUi()
  return <View style={[outline, { borderColor: error ? color.redError : color.grayWarm }]}>{children}</View>
}

interface InputProps {
  accessibilityLabel: string
  digits: Digits
  fields: Fields
  /** Among the fields of the form, of which one is open. */
  name: string
  placeholder: string
  unit?: string
  value: string | number
  onChange(typed: string | null): void
}

function EditorInlineNumberInput({ fields, name, unit, ...input }: InputProps) {
  const ui = useUi()
  const [editing, onEditing] = [fields.editing[name] === true, fields.onEditing(name)]
  const focus = useFocusFollowsEditing({ editing, onEditing })
  return (
    <TouchableView
      // the input within is what keyboards and screen readers reach
      accessibilityRole="none"
      focusable={false}
      onPress={() => onEditing(true)}
      style={[cell, unit ? { minWidth: 60 } : null, editing && { backgroundColor: ui.color.kuviBlueLight }]}
      testID={`${name}!editor`}
    >
      <NumberInput {...input} {...focus} focusStyle={inlineFocusStyle(ui)} testID={name} />
      {unit && (
        <Body aria-hidden style={editing && { color: ui.color.whiteWhite }}>
          {unit}
        </Body>
      )}
    </TouchableView>
  )
}

const digits = { maxFrac: 0, maxWhol: 2 }
const outline = {
  alignItems: 'center',
  borderRadius: 8,
  borderWidth: 1,
  flexDirection: 'row',
  overflow: 'hidden',
} as const
const cell = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 2,
  justifyContent: 'center',
  minHeight: 44,
  minWidth: 44,
} as const
