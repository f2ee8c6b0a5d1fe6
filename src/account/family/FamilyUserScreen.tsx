/*
 * Shows one member of a family and lets the family's owner remove them. The route's family key
 * goes through `useFamilyKey`, and the key that comes out selects both the member list and the
 * owner. From there the screen is one of three: not found, still loading, or the member. Removal
 * is handed to `useRemoval`, which asks, runs the `remove` callback and goes back; a failure
 * returns through `formError` to the screen.
 */
import { useState } from 'react'
import { Activity, translateFormError } from '~/component'
import { Loaded, useFamilyOwnerUserKey, useFamilyUserz } from '~/component/model'
import type { ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { NotFound, OutlinedButton, TextEditor } from '../kit'
import { useFamilyKey } from './useFamilyKey'
import { useRemoval } from './useRemoval'

/** Another caregiver, whom the family's owner may remove. */
export function FamilyUserScreen({ route }: ScreenProps<'/account/family/user'>) {
  const { color } = useUi()
  const choice = useFamilyKey(route.params?.familyKey).loaded
  const familyKey = choice?.familyKey
  const members = useFamilyUserz({ familyKey })
  const { familyOwnerUserKey, rootModel } = useFamilyOwnerUserKey({ familyKey })
  const [formError, setFormError] = useState<FormErrorMap | null>(null)
  const [isRemoving, start] = useRemoval()

  const member = members.familyUserz?.find(({ key }) => key === route.params?.userKey)
  // Each half waits for its own load, so nobody is told "not part of your family" too early. This
  // has to come before the loading check, which a missing member would otherwise never get past.
  if ((choice && !familyKey) || (members.loaded && !member))
    return <NotFound>This caregiver is not part of your family</NotFound>
  if (!member || !familyKey || !rootModel)
    return (
      <Screen>
        <Loaded of={[members]}>{() => null}</Loaded>
      </Screen>
    )

  const user = rootModel.user()
  const handleDelete = () => {
    setFormError(null)
    return start({
      event: 'delete_familyUser',
      title: 'Remove Caregiver',
      body: 'Do you want to remove this caregiver from the family?',
      remove: () => user.family(familyKey)?.familyUserz().detachUser(member.key),
      onFailure: setFormError,
    })
  }
  return (
    <Screen formError={translateFormError(formError)}>
      <TextEditor hideTopSep label="First Name" tagSecret trailingSep value={member.name} />
      {familyOwnerUserKey === user.userKey && member.key !== user.userKey && (
        <OutlinedButton
          disabled={isRemoving}
          label="Remove"
          onPress={handleDelete}
          style={{ color: color.barnRed, marginTop: 24 }}
          tagClick="delete_familyUser"
          testID="remove"
        />
      )}
      {isRemoving && <Activity label="Removing…" />}
    </Screen>
  )
}
