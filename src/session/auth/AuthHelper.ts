/** Signing in with address and password. Every failure that the user can act on comes as a form error. */
import type * as cloudfnModule from '~/client/cloudfn'
import { tagErrorPreAuth } from '~/client/crash'
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import type { AuthUser, Mailed, ServiceError } from '~/platform'
import { email as emailValidator } from '~/ui/validate'
import { FormError, type FormErrorMap } from '~/util/formError'
import { codeOf } from '~/util/toError'
import { isObject } from '~/util/value'
import { type FormErrorByCode, formErrorz, type Operation } from './formErrorz'
import { type HasLoggedIn, rememberLogIn } from './initialAuthState'

const log = named('onboard/auth')

export interface UserCredential {
  readonly user: AuthUser
}

export class AuthError extends FormError {}

export class AuthHelper {
  private readonly cloudfn: Pick<typeof cloudfnModule, 'familyInviteFind'>
  private readonly userPrefs: HasLoggedIn

  constructor(cloudfn: Pick<typeof cloudfnModule, 'familyInviteFind'>, userPrefs: HasLoggedIn) {
    this.cloudfn = cloudfn
    this.userPrefs = userPrefs
  }

  logIn(email: string, password: string): Promise<UserCredential> {
    return explained('logIn', email, async () => {
      ensure(email, 'auth/invalid-email')
      ensure(password, 'auth/wrong-password')
      const credential = present(await firebase.auth.signInWithEmailAndPassword(email, password))
      await rememberLogIn(this.userPrefs)
      return credential
    })
  }

  async register(email: string, password: string): Promise<UserCredential> {
    const credential = await explained('register', email, async () => {
      ensure(email, 'auth/invalid-email')
      ensure(password, 'auth/weak-password')
      ensure(!/\s/.test(password), 'auth/unsupported-characters-password')
      const created = present(await firebase.auth.createUserWithEmailAndPassword(email, password))
      await rememberLogIn(this.userPrefs)
      return created
    })
    // the account stands, whether the mail goes out or not
    if (!credential.user.emailVerified)
      credential.user.sendEmailVerification().catch((error) => report(`sendEmailVerification('${email}')`, error))
    return credential
  }

  resetPassword(email: string): Promise<Mailed> {
    return explained('resetPassword', email, async () => {
      ensure(email, 'auth/invalid-email')
      return firebase.auth.sendPasswordResetEmail(email.trim())
    })
  }

  /** Proves that it is still the signed-in user who holds the phone. */
  reauthenticate(email: string, password: string): Promise<UserCredential> {
    return explained('reauthenticate', email, async () => {
      ensure(email, 'auth/invalid-email')
      ensure(password, 'auth/wrong-password')
      const user = firebase.auth.currentUser
      await present(user).reauthenticate(email.trim(), password)
      return { user: present(user) }
    })
  }

  /** Fails unless a family waits for that address. */
  async requireFamilyInvite(email: string): Promise<void> {
    try {
      ensure(email, 'auth/invalid-email')
      ensure(await this.cloudfn.familyInviteFind(email), 'noFamilyInvite')
    } catch (error) {
      throw toInviteError(error, email)
    }
  }

  validateEmail(email: string): boolean {
    return !emailValidator.validate(email)
  }
}

/** Shaped like the service's own errors, so that both take the same way. */
function ensure(condition: unknown, code: string): void {
  if (!condition) throw Object.assign(new Error('invalid'), { code })
}

function present<T>(credential: T | null | undefined): T {
  if (!credential) throw new Error('null userCredential')
  return credential
}

async function explained<T>(operation: Operation, email: string, fn: () => Promise<T>): Promise<T> {
  try {
    return await fn()
  } catch (error) {
    throw toAuthError(operation, email, error)
  }
}

function toAuthError(operation: Operation, email: string, error: unknown): unknown {
  const code = codeOf(error)
  if (!code) return error
  const byCode: FormErrorByCode = formErrorz[operation]
  const known = Object.hasOwn(byCode, code) ? byCode[code] : undefined
  if (known) return new AuthError({ ...known }, error)
  const { message, name, stack } = error as Error
  report(email ? `${operation}('${email}')` : operation, error)
  tagErrorPreAuth(Object.assign(new Error(`${operation} code='${code}' ${message}`), { name, stack }), email)
  return new AuthError({ ...byCode.default }, error)
}

function toInviteError(failure: unknown, email: string): unknown {
  const formError = failure instanceof FormError ? failure.formError : undefined
  // e.g. no network, which its own text explains
  if (formError && formError.form !== 'serverError') return new AuthError(formError, failure)
  const error = failure instanceof FormError ? failure.cause : failure
  const code = codeOf(error)
  if (!code) return error
  return new AuthError(toInviteFormError(error as ServiceError, code, email), error)
}

function toInviteFormError(error: ServiceError, code: string, email: string): FormErrorMap {
  const { details } = error
  if (code === 'auth/invalid-email') return { email: 'invalid' }
  if (code === 'invalid-argument') return isObject(details) ? (details as FormErrorMap) : { email: 'invalid' }
  if (code === 'noFamilyInvite') return { email: 'noFamilyInvite' }
  report(`requireFamilyInvite('${email}')`, error)
  return { form: 'default' }
}

function report(what: string, error: unknown): void {
  const { message, code } = error as ServiceError
  log.error(what, message, code, error)
}
