import { escapeHtml } from '../../src/commons/plainPage'
import { OPEN_APP, page } from '../http/page'
import { type Reply, type Route, readBody } from '../http/respond'
import { AccountError, type Accounts } from './accounts'

/** The page behind the links in mails: choosing a new password, and confirming an address. */
export function accountPage(accounts: Accounts): Route {
  return async ({ http, method, path, query, remote }) => {
    if (path !== '/auth/action') return undefined
    const code = query.get('oobCode') ?? ''
    try {
      if (query.get('mode') === 'verifyEmail') {
        const { account } = accounts.mailCode(code, 'VERIFY_EMAIL', false)
        accounts.setVerified(account.uid)
        return page(
          'Your email is verified',
          `<p>Thank you. <b>${escapeHtml(account.email)}</b> is verified.</p>${OPEN_APP}`,
        )
      }
      const { account } = accounts.mailCode(code, 'PASSWORD_RESET', false)
      if (method !== 'POST') return form(account.email)
      const password = new URLSearchParams((await readBody(http, 10_000)).toString()).get('password') ?? ''
      if (/\s/.test(password)) return form(account.email, 'Leave out the spaces')
      try {
        await accounts.setPassword(account, password, remote)
      } catch (error) {
        if (error instanceof AccountError && error.message !== 'TOKEN_EXPIRED')
          return form(account.email, 'Use at least six characters')
        throw error
      }
      return page('Your password is changed', `<p>You can now log in with your new password.</p>${OPEN_APP}`)
    } catch (error) {
      if (error instanceof AccountError)
        return page(
          'This link no longer works',
          `<p>It was used already or is too old. Please ask for a new one in the app.</p>${OPEN_APP}`,
          410,
        )
      throw error
    }
  }
}

const form = (email: string, error = ''): Reply =>
  page(
    'Choose a new password',
    `<form method="post"><p>for <b>${escapeHtml(email)}</b></p>
<label>New password<input name="password" type="password" autocomplete="new-password" minlength="6" required autofocus aria-describedby="how"${error && ' aria-invalid="true"'}></label>
<p id="how"${error && ' role="alert"'}>${error || 'Use at least six characters, without spaces'}</p><button>Save</button></form>`,
    error ? 400 : 200,
  )
