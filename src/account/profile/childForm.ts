/** A baby's profile as its form holds it. */
import { nightBeginEnd as standardNight } from '~/client/constants'
import { getNightBeginEnd } from '~/component/model'
import type { ChildForm, NightBeginEnd } from '~/model/childType'
import type { LocalConfig } from '~/model/userModel/UserModel'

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
