import { type Reply, type Route, readBody } from '../http/respond'
import { AccountError, type Accounts } from './accounts'

/** The page behind the links in mails: choosing a new password, and confirming an address. */
export function accountPage(accounts: Accounts): Route {
  return async ({ http, method, path, query }) => {
    if (path !== '/auth/action') return undefined
    const code = query.get('oobCode') ?? ''
    try {
      if (query.get('mode') === 'verifyEmail') {
        const { account } = accounts.mailCode(code, 'VERIFY_EMAIL', false)
        accounts.setVerified(account.uid)
        return page(
          'Your email is verified',
          `<p>Thank you. <b>${escapeHtml(account.email)}</b> is verified.</p>${BACK}`,
        )
      }
      const { account } = accounts.mailCode(code, 'PASSWORD_RESET', false)
      if (method !== 'POST') return form(account.email)
      const password = new URLSearchParams((await readBody(http, 10_000)).toString()).get('password') ?? ''
      if (/\s/.test(password)) return form(account.email, 'The password contains unsupported characters')
      try {
        await accounts.setPassword(account, password)
      } catch (error) {
        if (error instanceof AccountError && error.message !== 'TOKEN_EXPIRED')
          return form(account.email, 'The password is not strong enough')
        throw error
      }
      return page('Your password is changed', `<p>You can now log in with your new password.</p>${BACK}`)
    } catch (error) {
      if (error instanceof AccountError)
        return page(
          'This link no longer works',
          `<p>It was used already or is too old. Please ask for a new one in the app.</p>${BACK}`,
          410,
        )
      throw error
    }
  }
}

const BACK = '<a href="/">Open Kuvi Baby</a>'

const form = (email: string, error = ''): Reply =>
  page(
    'Choose a new password',
    `<form method="post"><p>for <b>${escapeHtml(email)}</b></p>
<label>New password<input name="password" type="password" autocomplete="new-password" minlength="6" required autofocus${error ? ' aria-invalid="true" aria-describedby="error"' : ''}></label>
${error ? `<p id="error" role="alert">${error}</p>` : ''}<button>Save</button></form>`,
    error ? 400 : 200,
  )

const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (char) => `&#${char.charCodeAt(0)};`)

function page(title: string, content: string, status = 200): Reply {
  return {
    status,
    type: 'text/html; charset=utf-8',
    // the address holds the code, which no other site may learn
    headers: {
      'Referrer-Policy': 'no-referrer',
      'Cache-Control': 'no-store',
      'Content-Security-Policy':
        "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
    },
    body: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1"><title>${title} – Kuvi Baby</title>
<style>
:root{color-scheme:light dark}
body{margin:0 auto;padding:15vh 24px 24px;max-width:360px;font:17px/1.5 system-ui,sans-serif;overflow-wrap:break-word}
h1{font:600 28px/1.2 Newsreader,Georgia,serif;margin:0 0 16px}
label{display:block}
input,button{box-sizing:border-box;width:100%;min-height:48px;margin:8px 0 16px;padding:0 14px;border:1px solid #8886;border-radius:12px;font:inherit}
button,a{background:#1f5f8b;color:#fff;border:0;font-weight:600}
a{display:block;text-align:center;line-height:48px;border-radius:12px;text-decoration:none;margin-top:24px}
[role=alert]{color:#c0392b;margin:0 0 16px}
</style><main><h1>${title}</h1>${content}</main></html>`,
  }
}
