/*
 * Shows who has invited the user and to which family, and carries out the answer. The invitation
 * on display comes from a value held by `useOnceModelValue`, while accepting and deleting go to
 * the live `invitez`. `status` tells which answer is running: it disables both buttons and picks
 * the label of the activity.
 */
import { useState } from 'react'
import { Activity, handlingFormError, translateFormError } from '~/component'
import { Loaded, useFamilyInvitezSelf, useOnceModelValue } from '~/component/model'
import { InsetButton } from '~/kit/sheet'
import type { ScreenProps } from '~/navigation'
import { InvitedBy } from '~/onboard/screen/FamilyInviteSelfScreen'
import { FamilyPreview } from '~/onboard/screen/FamilyPreview'
import { Screen } from '~/ui/Screen'
import type { FormErrorMap } from '~/util/formError'
import { NotFound } from '../kit'

/** For a user who has an account already: joins the family that has invited them, or declines. */
export function FamilyInviteSelfScreen({ navigation, route }: ScreenProps<'/account/family/invitee'>) {
  const { rootModel } = useFamilyInvitezSelf()
  const invitez = rootModel?.user().familyInvitezSelf()
  // as it was: the invitation is gone while the family is still on its way
  const once = useOnceModelValue('invitez', invitez)
  const invite = once.invitez?.find((each) => each.familyKey === route.params?.familyKey)
  const [status, setStatus] = useState<'JOINING' | 'DELETING' | null>(null)
  const [formError, setFormError] = useState<FormErrorMap | null>(null)
  if (once.loaded && !invite) return <NotFound>This invitation is no longer open</NotFound>
  // Both are needed from here on: `invite` to show, `invitez` to act on.
  if (!invite || !invitez)
    return (
      <Screen>
        <Loaded of={[once]}>{() => null}</Loaded>
      </Screen>
    )

  const { familyKey } = invite
  // Takes the answer and gives the press handler for it, so both buttons share one course. An
  // earlier error is cleared before the new attempt.
  const answer = (next: 'JOINING' | 'DELETING') => async () => {
    setFormError(null)
    setStatus(next)
    const run = async () => {
      await (next === 'JOINING' ? invitez.accept(familyKey) : invitez.delete(familyKey))
      // Whoever has left in the meantime must not have another screen closed under them.
      if (navigation.isFocused()) navigation.goBack()
    }
    // Only a failure clears `status`. After a success the buttons stay disabled while the screen
    // leaves, so the invitation can't be answered twice.
    await handlingFormError(run, (error) => {
      setFormError(error)
      setStatus(null)
    })
  }
  const common = { disabled: status !== null, style: { marginTop: 16 } }
  return (
    <Screen formError={translateFormError(formError)}>
      <InvitedBy name={invite.user?.name} style={{ margin: 16 }} />
      <FamilyPreview childz={invite.childz} style={{ marginHorizontal: 16 }} />
      <InsetButton
        {...common}
        label="Join Family"
        onPress={answer('JOINING')}
        tagClick="accept_selfInvite"
        testID="accept"
      />
      <InsetButton
        {...common}
        label="No Thanks"
        onPress={answer('DELETING')}
        secondary
        tagClick="delete_selfInvite"
        testID="delete"
      />
      {status && <Activity label={status === 'DELETING' ? 'Deleting…' : 'Joining…'} />}
    </Screen>
  )
}
