/** A baby's profile as its form holds it. */
import { nightBeginEnd as standardNight } from '~/client/constants'
import { getNightBeginEnd } from '~/component/model'
import type { ChildForm, NightBeginEnd } from '~/model/childType'
import type { LocalConfig } from '~/model/userModel/UserModel'
import {
  addDuration,
  getDt0,
  isEqualTimePartial,
  MINUTE,
  setTimePartial,
  type TimePartial,
  toTimePartial,
} from '~/util/date'

export interface BabyForm extends ChildForm {
  birthDateAdjustedEnabled: boolean
}

/** Without a profile, the form of a new one. */
export const toBabyForm = ({
  birthDate,
  birthDateAdjusted,
  genderKey,
  name,
  nightBeginEnd,
}: ChildForm = {}): BabyForm => ({
  childTypeKey: 'CHILD',
  birthDate,
  birthDateAdjusted: birthDateAdjusted ?? birthDate,
  birthDateAdjustedEnabled: !!birthDateAdjusted,
  genderKey,
  name,
  nightBeginEnd,
})

/** The due date counts only while its switch is on. */
export const toBaby = ({ birthDateAdjustedEnabled, ...form }: BabyForm): ChildForm => ({
  ...form,
  birthDateAdjusted: birthDateAdjustedEnabled ? form.birthDateAdjusted : null,
  name: form.name || null,
})

/** The baby's own night, else this device's, else the app's. */
export const toShownNight = (child: ChildForm, localConfig: LocalConfig | null): NightBeginEnd =>
  getNightBeginEnd({ child, localConfig }) ?? standardNight

/** Moves one end of the night. Where it meets the other, that one gives way by a minute: a night has some length. */
export function withNightTime(night: NightBeginEnd, end: 'begin' | 'end', time: TimePartial): NightBeginEnd {
  const other = end === 'begin' ? 'end' : 'begin'
  const kept = night[other]
  const pushed = toTimePartial(addDuration(setTimePartial(getDt0(), time), MINUTE))
  return { ...night, [end]: time, [other]: isEqualTimePartial(time, kept) ? pushed : kept }
}
