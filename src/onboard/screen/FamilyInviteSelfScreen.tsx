/*
 * Offers a new user the first family that has invited them, with a preview of its children, and
 * lets them join it or start their own. The invitation comes from the model, while the failure of
 * an earlier attempt comes from the onboarding's state, because local state doesn't outlive the
 * screen. While a join runs, both buttons are locked and the old failure is hidden.
 */
import { useState } from 'react'
import { Activity, Button, handlingFormError, Secr, translateFormError } from '~/component'
import { useFamilyInvitezSelf } from '~/component/model'
import { joinFamily, useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import type { Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { t } from '~/ui/translate'
import { useUi } from '~/ui/uiConfig'
import { BodyText, ColumnHeader, ColumnScreen } from '../kit'
import { FamilyPreview } from './FamilyPreview'

/** For a new user whom a family has invited: join it, or begin one of their own. */
export function FamilyInviteSelfScreen() {
  useLogOutOnBack()
  const { color } = useUi()
  const { familyInvitezSelf, rootModel } = useFamilyInvitezSelf()
  const { cancelFamilyInviteSelf, state } = useOnboarding()
  const [isAccepting, setAccepting] = useState(false)
  // Only the first invitation is offered. A list that isn't known yet and an empty one both leave
  // this undefined, and the screen then shows an activity indicator without buttons.
  const [invite] = familyInvitezSelf ?? []
  // the screen is gone while the invitation is being accepted, and comes back when that has failed
  const failure = !isAccepting && state.joinError

  const accept = async () => {
    if (!invite || !rootModel) return
    // Set before the join starts, so that neither a second press nor "Create a New Family" can get
    // in between. The callback handed to handlingFormError unlocks the buttons again.
    setAccepting(true)
    await handlingFormError(
      () => joinFamily(rootModel, invite.familyKey),
      () => setAccepting(false),
    )
  }

  // A failure without a text for the form as a whole falls back to the default message.
  return (
    <ColumnScreen>
      <ColumnHeader title="Join a Family" />
      {invite && (
        <>
          <InvitedBy name={invite.user?.name} />
          <FamilyPreview childz={invite.childz} style={{ marginBottom: 16 }} />
          <Button
            disabled={isAccepting}
            label="Join Family"
            onPress={accept}
            style={{ marginTop: 8 }}
            tagClick="accept_createSelfInvite"
            testID="accept"
          />
          <Button
            disabled={isAccepting}
            label="Create a New Family"
            onPress={cancelFamilyInviteSelf}
            secondary
            style={{ color: color.kuviBlueWhite, marginTop: 8 }}
            tagClick="delete_createSelfInvite"
            testID="create"
          />
        </>
      )}
      {failure && (
        <Body accessibilityLiveRegion="polite" center color="barnRed">
          {translateFormError(failure).form ?? t`error.form.default`}
        </Body>
      )}
      {(isAccepting || !invite) && <Activity label={isAccepting ? 'Joining…' : undefined} />}
    </ColumnScreen>
  )
}

/**
 * A missing or empty name becomes "Another user". The blank before "invited" stands inside a
 * string because JSX drops whitespace at line breaks. Only the name is tagged as secret, not the
 * sentence around it.
 */
export const InvitedBy = ({ name, style }: { name: string | undefined; style?: Style }) => (
  <BodyText style={style}>
    <Secr.Text style={{ fontWeight: '600' }} tagSecret>
      {name || 'Another user'}
    </Secr.Text>
    {' invited you to the following family:'}
  </BodyText>
)
