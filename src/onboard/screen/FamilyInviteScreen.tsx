import { useRootModel } from '~/component/model'
import type { ScreenProps } from '~/navigation'
import { useOnboarding } from '~/onboard/postAuth'
import { useWayBack } from '~/router/useWayBack'
import { Button, Header, Screen, TextEditor } from '../kit'
import { FamilyInviteForm } from './FamilyInviteForm'

/** Going back doesn't log out here: it leaves the invitation for later. */
export function FamilyInviteScreen({ navigation }: ScreenProps<'/postAuth/family/invite'>) {
  const rootModel = useRootModel()
  const { cancelFamilyInvite, finishFamilyInvite, params } = useOnboarding()
  useWayBack(navigation, cancelFamilyInvite)

  if (!rootModel || !params.familyKey) return null
  return (
    <FamilyInviteForm
      ButtonComponent={Button}
      familyKey={params.familyKey}
      navigation={navigation}
      onComplete={finishFamilyInvite}
      renderHeader={renderHeader}
      rootModel={rootModel}
      ScreenComponent={Screen}
      TextEditorComponent={TextEditor}
      tagBase="createUserInvite"
    />
  )
}

const renderHeader = () => (
  <Header
    info="The caregiver will have to accept your invitation to join your family on Kuvi."
    title="Invite Caregiver"
  />
)
