import { useEffect } from 'react'
import { HeaderLeftButton } from '~/component'
import { useRootModel } from '~/component/model'
import { BackSymbol } from '~/component/nav/backImage'
import { useOnboarding } from '~/onboard/postAuth'
import { backHandler } from '~/platform/ui'
import type { ScreenProps } from '~/router/navigation'
import { useUi } from '~/ui/uiConfig'
import { Button, Header, Screen, TextEditor } from '../kit'
import { FamilyInviteForm } from './FamilyInviteForm'

/** Going back doesn't log out here: it leaves the invitation for later. */
export function FamilyInviteScreen({ navigation }: ScreenProps<'/postAuth/family/invite'>) {
  const rootModel = useRootModel()
  const { cancelFamilyInvite, finishFamilyInvite, params } = useOnboarding()
  const { color } = useUi()
  const tintColor = color.kuviBlueWhite
  useEffect(() => {
    navigation.setOptions({ headerLeft: () => <HeaderLeftButton backImage={BackSymbol} onPress={cancelFamilyInvite} tintColor={tintColor} /> })
    return backHandler.add(() => {
      void cancelFamilyInvite()
      return true
    })
  }, [cancelFamilyInvite, navigation, tintColor])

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

const renderHeader = () => <Header info="The caregiver will have to accept your invitation to join your family on Kuvi." title="Invite Caregiver" />
