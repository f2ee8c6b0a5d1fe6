import { Toast } from '~/component'
import { Loaded, useFamilyChildz, useFamilyUserz } from '~/component/model'
import { inScreen } from '~/kit/inScreen'
import { Rows } from '~/kit/sheet'
import { FamilyModel } from '~/model/familyModel/FamilyModel'
import type { ScreenProps } from '~/navigation'
import { alert } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { t } from '~/ui/translate'
import { useUi } from '~/ui/uiConfig'
import { ButtonRow, NotFound } from '../kit'
import { FamilyForm } from './FamilyForm'
import { useFamilyKey } from './useFamilyKey'
import { useRemoval } from './useRemoval'

/** One of the user's families, and the way to leave it. */
export function FamilyScreen({ route }: ScreenProps<'/account/family'>) {
  const named = route.params?.familyKey
  const choice = useFamilyKey(named)
  return (
    <Loaded frame={inScreen} of={[choice]}>
      {({ familyKey, isPrivate }) =>
        named && !familyKey ? (
          <NotFound>This family is not part of your account</NotFound>
        ) : (
          <Screen toast={<Toast />}>
            <FamilyForm familyKey={familyKey} />
            {familyKey && !isPrivate && <RemoveFamily familyKey={familyKey} />}
          </Screen>
        )
      }
    </Loaded>
  )
}

function RemoveFamily({ familyKey }: { familyKey: string }) {
  const { color } = useUi()
  const { familyChildz, rootModel } = useFamilyChildz({ familyKey })
  const { familyUserz } = useFamilyUserz({ familyKey })
  const [isRemoving, start] = useRemoval()
  if (!familyChildz) return null
  const name = FamilyModel.toFamilyName(familyChildz)
  // the back end erases a family with its last member
  const consequence =
    familyUserz?.length === 1
      ? `You are its only caregiver, so everything recorded for ${name} will be erased.`
      : `You will no longer have access to activity for ${name}.`
  const handleDeleteFamily = () =>
    start({
      event: 'delete_family',
      title: 'Remove Family',
      body: `Do you want to remove this family from your account?\n\n${consequence}`,
      remove: () => rootModel?.user().family(familyKey)?.detachUserSelf(),
      onFailure: ({ form }) => alert('Remove Family Failed', t`error.form.${String(form)}`),
    })
  return (
    <>
      <Sep />
      <Rows>
        <ButtonRow
          displayBoth
          label="Remove family"
          labelColor={color.barnRed}
          onPress={handleDeleteFamily}
          tagClick="deleteFamily_family"
          value={isRemoving ? 'Removing…' : null}
        />
      </Rows>
    </>
  )
}
