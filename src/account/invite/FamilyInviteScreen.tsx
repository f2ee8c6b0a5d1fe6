import { Button, type ButtonProps, TextEditor } from '~/component'
import { useRootModel } from '~/component/model'
import type { ScreenProps } from '~/navigation'
import { FamilyInviteForm } from '~/onboard/screen/FamilyInviteForm'
import { Text } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { Body } from '~/ui/text'
import { uiChar } from '~/ui/uiConfig'

/** Invites a caregiver later on, or takes an invitation back. */
export function FamilyInviteScreen({ navigation, route }: ScreenProps<'/account/family/invite'>) {
  const rootModel = useRootModel()
  const { familyInviteKey, familyKey } = route.params
  if (!rootModel?.user().family(familyKey)) return null
  return (
    <FamilyInviteForm
      ButtonComponent={AccountButton}
      familyInviteKey={familyInviteKey}
      familyKey={familyKey}
      navigation={navigation}
      renderHeader={({ isCreate }) => isCreate && <Explanation />}
      rootModel={rootModel}
      ScreenComponent={Screen}
      TextEditorComponent={TextEditor}
      tagBase="userInvite"
    />
  )
}

export const AccountButton = ({ style, ...props }: ButtonProps) => (
  <Button {...props} style={[{ marginHorizontal: 16 }, style]} />
)

function Explanation() {
  return (
    <Body lineHeight={25} size={17} style={{ margin: 16 }}>
      Partners, family members, nannies, etc. can join your family as{' '}
      <Text style={{ fontWeight: '600' }}>caregivers</Text>
      {` using the Kuvi${uiChar.nbsp}Baby app on their own phones.\n\n`}
      Caregivers have full access to see and edit your family, and updates are synced to all devices.
    </Body>
  )
}
