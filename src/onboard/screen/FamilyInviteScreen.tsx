/*
 * Places the shared invitation form into the onboarding, with the frame and controls of this area.
 * Sending leads on through finishFamilyInvite.
 */
import { Button } from '~/component'
import { useRootModel } from '~/component/model'
import type { ScreenProps } from '~/navigation'
import { useOnboarding } from '~/onboard/postAuth'
import { useWayBack } from '~/router/useWayBack'
import { ColumnHeader, ColumnScreen, ColumnTextEditor } from '../kit'
import { FamilyInviteForm } from './FamilyInviteForm'

/** Going back doesn't log out here: it leaves the invitation for later. */
export function FamilyInviteScreen({ navigation }: ScreenProps<'/postAuth/family/invite'>) {
  const rootModel = useRootModel()
  const { cancelFamilyInvite, finishFamilyInvite, params } = useOnboarding()
  // Leaving by the way back has the same effect as "Not Now" on the question before.
  useWayBack(navigation, cancelFamilyInvite)

  // FamilyInviteSupport asserts in its constructor that the family exists, so the form must not be
  // created without a model and a family key.
  if (!rootModel || !params.familyKey) return null
  return (
    <FamilyInviteForm
      ButtonComponent={Button}
      familyKey={params.familyKey}
      navigation={navigation}
      onComplete={finishFamilyInvite}
      renderHeader={renderHeader}
      rootModel={rootModel}
      ScreenComponent={ColumnScreen}
      TextEditorComponent={ColumnTextEditor}
      tagBase="createUserInvite"
    />
  )
}

const renderHeader = () => (
  <ColumnHeader
    info="The caregiver will have to accept your invitation to join your family on Kuvi."
    title="Invite Caregiver"
  />
)
