/*
 * Wraps the onboarding invitation form for use within the account, both for a new invitation and
 * for one that exists. The route names the family and perhaps an invitation; once both are
 * resolved the form takes over, dressed in this section's components. When it completes, the
 * screen goes back and, if a mail was sent, leaves a message for the screen beneath.
 */
import { CommonActions } from '@react-navigation/native'
import type { ComponentProps } from 'react'
import { Loaded, useFamilyInvitez } from '~/component/model'
import { InsetButton } from '~/kit/sheet'
import type { ScreenProps } from '~/navigation'
import { FamilyInviteForm } from '~/onboard/screen/FamilyInviteForm'
import { Text } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { uiChar } from '~/ui/uiConfig'
import { useFamilyKey } from '../family/useFamilyKey'
import { BodyText, NotFound, TextEditor } from '../kit'

/** Invites a caregiver later on, or takes an invitation back. */
export function FamilyInviteScreen({ navigation, route }: ScreenProps<'/account/family/invite'>) {
  const familyInviteKey = route.params?.familyInviteKey
  const choice = useFamilyKey(route.params?.familyKey)
  // a link that is followed while a pregnancy is shown names the private family
  const familyKey = choice.loaded?.isPrivate ? choice.loaded.defaultFamilyKey : choice.loaded?.familyKey
  const invitations = useFamilyInvitez({ familyKey })
  const { familyInvitez, rootModel } = invitations

  if (choice.loaded && !familyKey) return <NotFound>Add a child before you invite a caregiver</NotFound>
  // The list of invitations holds things up only where the route names one; a new invitation can
  // start without it.
  if (!familyKey || !rootModel || (familyInviteKey && !familyInvitez))
    return (
      <Screen>
        <Loaded of={[choice, invitations]}>{() => null}</Loaded>
      </Screen>
    )
  if (familyInviteKey && !familyInvitez?.some(({ key }) => key === familyInviteKey))
    return <NotFound>This invitation is no longer open</NotFound>
  // Keyed by family, so that a change of family starts a fresh form instead of carrying over what
  // was typed for the other.
  return (
    <FamilyInviteForm
      ButtonComponent={InsetButton}
      familyInviteKey={familyInviteKey}
      familyKey={familyKey}
      key={familyKey}
      navigation={navigation}
      onComplete={({ sendsMail }) => {
        const { routes } = navigation.getState()
        // Found by its own key, not taken to be the last route. In a stack of three with this one
        // on top, `at` is 2 and the message goes to route 1. With -1 (already gone) or 0 (nothing
        // beneath) there is nothing to tell or to leave.
        const at = routes.findIndex(({ key }) => key === route.key)
        if (at < 1) return
        // the family's page beneath says it
        const tell = CommonActions.setParams({ toast: 'Invitation Sent' })
        if (sendsMail) navigation.dispatch({ ...tell, source: routes[at - 1]?.key })
        navigation.goBack()
      }}
      renderHeader={({ isCreate }) => isCreate && <Explanation />}
      rootModel={rootModel}
      ScreenComponent={Screen}
      TextEditorComponent={Field}
      tagBase="userInvite"
    />
  )
}

/**
 * Kept outside the screen so that its identity is stable; made during render, it would remount the
 * input and drop the focus.
 */
const Field = (props: ComponentProps<typeof TextEditor>) => <TextEditor {...props} hideTopSep trailingSep />

function Explanation() {
  return (
    <>
      <BodyText size={17} style={{ marginVertical: 16 }}>
        Partners, family members, nannies, etc. can join your family as{' '}
        <Text style={{ fontWeight: '600' }}>caregivers</Text>
        {` using the Kuvi${uiChar.nbsp}Baby app on their own phones.\n\n`}
        Caregivers have full access to see and edit your family, and updates are synced to all devices.
      </BodyText>
      <Sep />
    </>
  )
}
