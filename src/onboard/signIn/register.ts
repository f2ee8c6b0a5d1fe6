/** Making an account. The router takes the screen away as soon as the account exists: what is left to do then runs on without it. */
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import { tagEvent, tagUser } from '~/client/tag'
import type { RootModel } from '~/model/rootModel/RootModel'
import { facebookSendRegistrationCompleteEvent, kochavaSendRegistrationCompleteEvent } from '~/native/attribution'
import type { AuthHelper } from '~/session/auth'
import { whenRootModelReady } from '~/session/rootModel'
import { name as nameValidator } from '~/ui/validate'
import { setShared } from './shared'
import type { SignInForm } from './useSignInForm'

const log = named('onboard/signIn/register')

export interface RegisterHooks {
  /** May refuse with a form error: then no account is made. */
  onPreSubmit?: (given: { authHelper: AuthHelper; form: SignInForm }) => Promise<void>
  /** Runs once the new user's data are open. */
  onPostSubmit?: (given: { form: SignInForm; rootModel: RootModel }) => Promise<void>
}

export async function register(
  form: SignInForm,
  authHelper: AuthHelper,
  { onPreSubmit, onPostSubmit }: RegisterHooks,
): Promise<void> {
  const email = form.email ?? ''
  await onPreSubmit?.({ authHelper, form })
  const { user } = await authHelper.register(email, form.password ?? '')
  kochavaSendRegistrationCompleteEvent(user.uid, email)
  void facebookSendRegistrationCompleteEvent(user.uid, email)

  setShared({ email: null, name: null })
  tagUser(user.uid)
  tagEvent('sign_up', { method: 'email' })
  // the account stands: nothing from here on may show as a failed registration
  try {
    await firebase.database.ref(`userz/${user.uid}/_`).save({ name: nameValidator.norm(form.name) })
  } catch (error) {
    log.warn('failed to write userSelf.name during registration', error)
  }
  if (!onPostSubmit) return
  try {
    await onPostSubmit({ form, rootModel: await whenRootModelReady() })
  } catch (error) {
    log.warn('register onPostSubmit failed', error)
  }
}
