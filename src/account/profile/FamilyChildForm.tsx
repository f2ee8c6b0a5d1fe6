/*
 * Renders the rows for a baby's name, sex and dates, with a due date row and its explanation while
 * adjusted age is on. It keeps no form state of its own: values come from `form`, and edits go
 * back through the caller's `field` and `merge`.
 */
import { CheckboxEditor, DateEditor, type FormFields, SegmentedEditor } from '~/component'
import { Rows } from '~/kit/sheet'
import { genderChoices } from '~/model/childType'
import { useNow } from '~/platform/ui'
import * as format from '~/util/format'
import { BodyText, Row } from '../kit'
import type { BabyForm } from './childForm'
import { NameEditor } from './NameEditor'

/** Who the baby is: the fields of a new profile and of one that is edited. */
export function FamilyChildForm({ fields: { field, merge }, form }: { fields: FormFields<BabyForm>; form: BabyForm }) {
  const nowDt = useNow()
  const age = format.age(form.birthDate, nowDt, { longAge: true })
  // Turning the switch on also fills the due date: the one already in the form, else the
  // birthdate, else now. Turning it off changes the switch alone, so a date picked earlier is
  // there again when it is turned back on.
  const setAdjusted = (on: boolean) =>
    merge({
      birthDateAdjustedEnabled: on,
      ...(on && { birthDateAdjusted: form.birthDateAdjusted ?? form.birthDate ?? nowDt }),
    })
  return (
    <>
      <Rows>
        <NameEditor {...field('name')} />
        <SegmentedEditor {...field('genderKey')} data={genderChoices} label="Sex" />
        <DateEditor {...field('birthDate')} formatter={format.birthDate} label="Birthdate" />
        {age && <Row label="Age" tagSecret value={age} />}
        <CheckboxEditor {...field('birthDateAdjustedEnabled')} label="Use Adjusted Age" onChange={setAdjusted} />
        {form.birthDateAdjustedEnabled && (
          <DateEditor {...field('birthDateAdjusted')} formatter={format.birthDate} label="Due Date" mayLieAhead />
        )}
      </Rows>
      {form.birthDateAdjustedEnabled && (
        <BodyText size={13}>
          Due date will be used instead of birthdate when calculating growth percentiles. This may be preferred for
          premature babies.
        </BodyText>
      )}
    </>
  )
}
