/*
 * Adds another family together with its first baby, using the same fields as the child screen.
 * `FamilyCreateSupport` checks the baby, makes the family and then puts the baby into it, and each
 * step needs the one before.
 */
import { tagEvent } from '~/client/tag'
import { type FormScreenProps, useFormFields, useFormHeader, withFormScreen } from '~/component'
import { useRootModel } from '~/component/model'
import type { ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { BodyText } from '../kit'
import { type BabyForm, toBaby, toBabyForm } from './childForm'
import { FamilyChildForm } from './FamilyChildForm'
import { createSharedFamily } from './newFamily'
import { type ProfileExtra, type ProfileProps, ProfileSupport } from './ProfileSupport'

/** Another family, with its first baby. */
export function FamilyCreateScreen({ navigation }: ScreenProps<'/account/family/create'>) {
  // Nothing is rendered until the root model is there, because the support asks it for the user as
  // soon as it is constructed.
  const rootModel = useRootModel()
  return rootModel && <Form navigation={navigation} rootModel={rootModel} />
}

export class FamilyCreateSupport extends ProfileSupport<BabyForm> {
  constructor(props: ProfileProps) {
    super(props, toBabyForm())
  }

  /** Leaves without a question. */
  override async cancel(): Promise<void> {}

  override async save(form: BabyForm): Promise<void> {
    const baby = toBaby(form)
    // Throws on an invalid baby, so it has to come before the family is made; otherwise a refused
    // form would leave a family without children.
    this.check(baby)
    tagEvent('create_family')
    const family = await createSharedFamily(this.user, this.newKeyz.familyKey)
    // If this fails, the family already exists. The next Save passes the same two keys again, as
    // they belong to the support and not to one attempt.
    await family.createChild(baby, this.newKeyz.childKey)
  }
}

type Props = FormScreenProps<BabyForm, ProfileExtra> & ProfileProps

const Form = withFormScreen<BabyForm, ProfileExtra, Props>(Fields, (props) => new FamilyCreateSupport(props))

function Fields(props: Props) {
  useFormHeader(props)
  const fields = useFormFields(props)
  return (
    <Screen formError={fields.errors} keyboardAvoiding>
      <BodyText size={17} style={{ marginVertical: 16 }}>
        {
          'Adding a new family will create a separate set of children & caregivers.\n\nEnter details of the first child to begin.'
        }
      </BodyText>
      <Sep />
      <FamilyChildForm fields={fields} form={props.form} />
    </Screen>
  )
}
