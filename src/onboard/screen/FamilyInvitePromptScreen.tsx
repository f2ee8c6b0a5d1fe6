/*
 * Asks whether to invite another caregiver, naming the family's children in the question. The
 * answers go straight to the onboarding, which either begins the invitation or skips it; nothing
 * is stored here.
 */
import { useFamilyChildz } from '~/component/model'
import { useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { nameSeries } from '~/util/format'
import { Question } from './Question'

/** Whether somebody else takes care of the baby, too. */
export function FamilyInvitePromptScreen() {
  useLogOutOnBack()
  const { beginFamilyInvite, cancelFamilyInvite, params } = useOnboarding()
  const { familyChildz } = useFamilyChildz({ familyKey: params.familyKey })
  // The title needs the names, so nothing is drawn until the children are known. This return has
  // to stay below the hooks, which must run in the same order on each render.
  if (!familyChildz) return null
  const names = nameSeries(
    familyChildz.map(({ name }) => name),
    '&',
  )
  return (
    <Question
      answers={[
        { label: 'Invite Caregiver', onPress: beginFamilyInvite, tagClick: 'start_promptUserInvite', testID: 'invite' },
        {
          label: 'Not Now',
          onPress: cancelFamilyInvite,
          secondary: true,
          tagClick: 'skip_promptUserInvite',
          testID: 'skip',
        },
      ]}
      icon="caregiver"
      info="Add partners, family members, and more. They can view and contribute to the information you track on Kuvi."
      title={`Do you want to invite a caregiver for ${names}?`}
    />
  )
}
