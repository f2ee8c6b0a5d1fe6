import { now } from '~/util/clock'
import { isObject } from '~/util/value'
import type { Auth, AuthUser, Mailed } from '../backend'
import { accountError, endsSession } from './accountError'
import { serviceError } from './error'
import { asJson, callJson } from './http'
import type { Disk } from './store'

interface Session {
  uid: string
  email: string | null
  emailVerified: boolean
  creationTime?: string
  idToken: string
  refreshToken: string
  expiresDt: number
}
interface Options {
  /** Ends in "accounts:". */
  accounts: string
  tokens: string
  apiKey: string
  disk: Disk
}
type Fields = Record<string, unknown>

const KEY = 'auth/session'
/** A token that is about to end would be refused on its way. */
const MARGIN_MS = 60_000

/** E-mail and password accounts. The session outlives restarts, also offline; it ends when the service says that the account is gone or disabled. */
export function createAuth({ accounts, tokens, apiKey, disk }: Options): Auth {
  let current: (AuthUser & { session: Session }) | null = null
  const handlers = new Set<(user: AuthUser | null) => void>()
  const key = `?key=${encodeURIComponent(apiKey)}`

  const restored = disk.entries(KEY).then(
    ([entry]) => {
      if (entry) current = createUser(JSON.parse(entry[1]) as Session)
    },
    () => undefined,
  )

  async function post(operation: string, fields: Fields): Promise<Fields> {
    const answer = await callJson(`${accounts}${operation}${key}`, asJson(fields))
    return read(answer)
  }

  function keep(session: Session | null): Promise<void> {
    disk.set(KEY, session && JSON.stringify(session))
    return disk.saved()
  }

  async function setCurrent(user: typeof current): Promise<void> {
    current = user
    const stored = keep(user?.session ?? null)
    for (const handler of handlers) handler(user)
    await stored
  }

  async function signIn(operation: string, fields: Fields): Promise<{ user: AuthUser }> {
    await restored
    const tokens = toTokens(await post(operation, { ...fields, returnSecureToken: true }))
    // the account is open now; a failure here would tell somebody who has just registered that they have not
    const description = await describe(tokens.idToken).catch(() => claimsOf(tokens.idToken))
    const user = createUser({ ...description, ...tokens })
    await setCurrent(user)
    return { user }
  }

  async function describe(idToken: string): Promise<Pick<Session, 'uid' | 'email' | 'emailVerified' | 'creationTime'>> {
    const { users } = await post('lookup', { idToken })
    const account = Array.isArray(users) && isObject(users[0]) ? users[0] : {}
    return {
      uid: textOf(account, 'localId'),
      email: typeof account.email === 'string' ? account.email : null,
      emailVerified: account.emailVerified === true,
      creationTime: account.createdAt === undefined ? undefined : new Date(Number(account.createdAt)).toUTCString(),
    }
  }

  function createUser(session: Session): AuthUser & { session: Session } {
    let refreshing: Promise<string> | undefined
    let updating: Promise<unknown> | undefined

    async function refresh(): Promise<string> {
      const { refreshToken } = session
      const body = new URLSearchParams({ grant_type: 'refresh_token', refresh_token: refreshToken })
      try {
        const answer = read(await callJson(`${tokens}${key}`, { method: 'POST', body }))
        const idToken = textOf(answer, 'id_token')
        await change({
          idToken,
          refreshToken: textOf(answer, 'refresh_token'),
          expiresDt: endOf(answer.expires_in),
          ...claimsOf(idToken),
        })
        return idToken
      } catch (error) {
        // a new password ends all sessions, and this one may hear of that before it hears of its new tokens
        await updating
        if (session.refreshToken !== refreshToken) return session.idToken
        if (endsSession(error) && current === user) await setCurrent(null)
        throw error
      }
    }

    async function change(fields: Partial<Session>): Promise<void> {
      Object.assign(session, fields)
      // on a full device the new token works all the same, and unsent records still need it; it is stored with the next change
      if (current === user) await keep(session).catch(() => undefined)
    }

    async function update(fields: Fields): Promise<void> {
      const done = send({ idToken: await user.getIdToken(), ...fields })
      updating = Promise.allSettled([done])
      await done
    }

    async function send(fields: Fields): Promise<void> {
      const answer = await post('update', { ...fields, returnSecureToken: true })
      await change({
        ...(answer.idToken ? toTokens(answer) : {}),
        ...(typeof answer.email === 'string' ? { email: answer.email } : {}),
      })
      await change({ emailVerified: answer.emailVerified === true })
      // a new password has ended all that the back end kept for the sessions, also for this one, which goes on
      if (answer.idToken && current === user) for (const handler of handlers) handler(user)
    }

    const user: AuthUser & { session: Session } = {
      session,
      get uid() {
        return session.uid
      },
      get email() {
        return session.email
      },
      get emailVerified() {
        return session.emailVerified
      },
      get metadata() {
        return { creationTime: session.creationTime }
      },
      async getIdToken(force = false) {
        if (!force && session.expiresDt - MARGIN_MS > now().getTime()) return session.idToken
        refreshing ??= refresh().finally(() => {
          refreshing = undefined
        })
        return refreshing
      },
      sendEmailVerification: async () =>
        toMailed(await post('sendOobCode', { requestType: 'VERIFY_EMAIL', idToken: await user.getIdToken() })),
      updateEmail: (email) => update({ email }),
      updatePassword: (password) => update({ password }),
      async reauthenticate(email, password) {
        const answer = await post('signInWithPassword', { email, password, returnSecureToken: true })
        if (answer.localId !== session.uid)
          throw serviceError('auth/user-mismatch', 'these are the credentials of another account')
        await change(toTokens(answer))
      },
    }
    return user
  }

  return {
    get currentUser() {
      return current
    },
    onAuthStateChanged(handler) {
      let on = true
      restored.then(() => {
        if (!on) return
        handlers.add(handler)
        handler(current)
      })
      return () => {
        on = false
        handlers.delete(handler)
      }
    },
    signInWithEmailAndPassword: (email, password) => signIn('signInWithPassword', { email, password }),
    createUserWithEmailAndPassword: (email, password) => signIn('signUp', { email, password }),
    signInWithCustomToken: (token) => signIn('signInWithCustomToken', { token }),
    sendPasswordResetEmail: async (email) =>
      toMailed(await post('sendOobCode', { requestType: 'PASSWORD_RESET', email })),
    async signOut() {
      await restored
      if (current) await setCurrent(null)
    },
  }
}

function read(answer: Awaited<ReturnType<typeof callJson>>): Fields {
  const body = answer && isObject(answer.body) ? answer.body : undefined
  // a page instead of JSON, or a refusal without a reason, comes from something in between, e.g. the log-in page of a hotel's network
  if (!answer || !body || answer.status >= 500 || (answer.status >= 400 && body.error === undefined))
    throw unreachable()
  const { error } = body
  if (error !== undefined) throw accountError(isObject(error) ? error.message : error)
  return body
}

const unreachable = () => serviceError('auth/network-request-failed', "the accounts service can't be reached")

/** What each such answer of the service has. Whatever lacks it comes from something in between, and would else sign in a user "undefined". */
function textOf(answer: Fields, name: string): string {
  const text = answer[name]
  if (typeof text !== 'string') throw unreachable()
  return text
}

function toMailed(answer: Fields): Mailed {
  textOf(answer, 'email')
  // the hosted services always send, and don't say so
  return { sendsMail: answer.sendsMail !== false }
}

const toTokens = (answer: Fields) => ({
  idToken: textOf(answer, 'idToken'),
  refreshToken: textOf(answer, 'refreshToken'),
  expiresDt: endOf(answer.expiresIn),
})
const endOf = (expiresIn: unknown) => now().getTime() + Number(expiresIn) * 1000

/** What a token says of its owner, which may have changed since the last one. */
function claimsOf(idToken: string): Pick<Session, 'uid' | 'email' | 'emailVerified'> {
  const part = idToken.split('.')[1] ?? ''
  const bytes = Uint8Array.from(atob(part.replaceAll('-', '+').replaceAll('_', '/')), (char) => char.charCodeAt(0))
  const claims = JSON.parse(new TextDecoder().decode(bytes)) as Fields
  return {
    uid: String(claims.sub),
    email: typeof claims.email === 'string' ? claims.email : null,
    emailVerified: claims.email_verified === true,
  }
}
