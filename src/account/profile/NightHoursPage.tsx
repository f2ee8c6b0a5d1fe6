/*
 * Edits both ends of the baby's night as times of day; a pick goes into the form and is stored
 * when the form is saved.
 */
import { DatetimeEditor, type FormFields } from '~/component'
import { Rows } from '~/kit/sheet'
import type { NightBeginEnd } from '~/model/childType'
import { Screen } from '~/ui/Screen'
import { getDt0, setTimePartial, toTimePartial, withEnd } from '~/util/date'
import type { BabyForm } from './childForm'

/** From when to when the baby's night lasts. */
export function NightHoursPage({ fields, night }: { fields: FormFields<BabyForm>; night: NightBeginEnd }) {
  const field = (end: 'begin' | 'end', name: string) => ({
    editing: fields.editing[name] === true,
    // Builds on the night as shown, so picking one end also puts the other, until then perhaps
    // only a default, into the form.
    onChange: (dt: Date) => fields.merge({ nightBeginEnd: withEnd(night, end, toTimePartial(dt)) }),
    onEditing: fields.onEditing(name),
    testID: name,
    value: setTimePartial(getDt0(), night[end]),
  })
  return (
    <Screen>
      <Rows>
        <DatetimeEditor {...field('begin', 'nightBegin')} label="From" mode="time" />
        <DatetimeEditor {...field('end', 'nightEnd')} label="To" mode="time" />
      </Rows>
    </Screen>
  )
}
