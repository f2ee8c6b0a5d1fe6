import type { Family } from '../server/family/context'
import { createMailer as createServersMailer, type Mailer } from '../server/mail'
import { readSettings, SettingError } from '../server/settings'
import type { Snapshot } from './snapshot'

/** Invitations. The hosted accounts send the mails for a new password and for checking an address themselves. */
export const createMailer = ({ effects }: Snapshot, mailer: Omit<Mailer, 'forget'>): Family['mailer'] => ({
  sendsMail: mailer.sendsMail,
  // the answer waits for it, since nothing runs on once that has left
  send: (...mail) =>
    new Promise((resolve, reject) => void effects.push(() => mailer.send(...mail).then(resolve, reject))),
  // no copy stays here
  forget() {},
})

/** By the server's settings. */
export function connectMailer(now: () => number): Omit<Mailer, 'forget'> {
  const { smtpUrl, publicUrl, mailFrom: from } = readSettings(process.env)
  if (smtpUrl && publicUrl) return createServersMailer({ outbox: '', publicUrl: () => publicUrl, smtpUrl, from, now })
  return {
    sendsMail: false,
    send: async () => {
      throw new SettingError('Mails need SMTP_URL and PUBLIC_URL.')
    },
  }
}
