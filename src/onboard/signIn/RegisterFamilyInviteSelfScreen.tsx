import { joinFamily } from '~/onboard/postAuth'
import { RegisterScreenBase } from './RegisterScreen'
import type { RegisterHooks } from './register'

/** An account for a caregiver whom a family has invited. */
export const RegisterFamilyInviteSelfScreen = () => (
  <RegisterScreenBase
    {...hooks}
    info="To join a family, use the email address you were invited with."
    labelCreate="Join Family"
    labelProgress="Joining…"
    title="Join a Family"
  />
)

const hooks: RegisterHooks = {
  onPreSubmit: ({ authHelper, form }) => authHelper.requireFamilyInvite(form.email ?? ''),
  onPostSubmit: async ({ rootModel }) => {
    const [invite] = await rootModel.user().familyInvitezSelf().get()
    if (invite) await joinFamily(rootModel, invite.familyKey)
  },
}
