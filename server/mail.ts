import { createHash, randomBytes } from 'node:crypto'
import { existsSync, readdirSync, rmSync } from 'node:fs'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { normEmail } from '../src/util/text'

/** How long the link in a mail works. */
export const LINK_HOURS = 24

/** What a mail says, by its kind. */
const texts = {
  resetPassword: ({ link }: Content) => ({
    subject: 'Reset your Kuvi Baby password',
    text: `Hello,\n\nFollow this link to choose a new password for your Kuvi Baby account:\n\n${link}\n\nIt works once, and for ${LINK_HOURS} hours. If you didn't ask for it, you can ignore this email.`,
  }),
  verifyEmail: ({ link }: Content) => ({
    subject: 'Verify your email for Kuvi Baby',
    text: `Hello,\n\nFollow this link to verify your email address:\n\n${link}\n\nIf you didn't create a Kuvi Baby account, you can ignore this email.`,
  }),
  invitation: ({ link, from, to, name }: Content) => ({
    subject: `${from || 'A caregiver'} invited you to Kuvi Baby`,
    text: `Hello${name ? ` ${name}` : ''},\n\n${from || 'A caregiver'} invited you to share their family's entries on Kuvi Baby.\n\nOpen the app and sign up or log in with ${to}:\n\n${link}\n\nIf you don't want to join, you can ignore this email.`,
  }),
}
type MailKind = keyof typeof texts
interface Content {
  link: string
  to: string
  from?: string
  name?: string
}

export interface Mailer {
  /** False where mails only go to the outbox: whoever waits for one must hear of it. */
  readonly sendsMail: boolean
  send(to: string, kind: MailKind, content: { code?: string; from?: string; name?: string }): Promise<void>
  /** Takes the mails to that address out of the outbox. */
  forget(to: string): void
}

interface Options {
  outbox: string
  publicUrl: () => string
  smtpUrl?: string
  from: string
  now: () => number
}

/** Sends mails through the mail server of the settings, or leaves each as a file in the outbox. */
export function createMailer({ outbox, publicUrl, smtpUrl, from, now }: Options): Mailer {
  return {
    sendsMail: smtpUrl !== undefined,
    async send(to, kind, { code, ...content }) {
      const link = code === undefined ? `${publicUrl()}/` : `${publicUrl()}/auth/action?mode=${kind}&oobCode=${code}`
      // names are typed by people, and a line break in a subject would begin another header
      const oneLine = Object.fromEntries(
        Object.entries(content).map(([key, value]) => [key, value?.replace(/[\s\p{Cc}]+/gu, ' ').trim()]),
      )
      const mail = { from, to, date: new Date(now()).toISOString(), ...texts[kind]({ link, to, ...oneLine }), link }
      if (smtpUrl) {
        const transport = await connect(smtpUrl)
        const { subject, text } = mail
        // as objects, since a text would be read as a list of addresses
        await transport.sendMail({
          from: { name: 'Kuvi Baby', address: from },
          to: { name: '', address: to },
          subject,
          text,
        })
        return
      }
      await mkdir(outbox, { recursive: true })
      const file = join(outbox, `${now()}-${randomBytes(4).toString('hex')}-${markOf(to)}.json`)
      // whoever watches the folder never sees half a mail
      await writeFile(`${file}.part`, JSON.stringify(mail, null, 2), { mode: 0o600 })
      await rename(`${file}.part`, file)
    },
    forget(to) {
      if (!existsSync(outbox)) return
      for (const name of readdirSync(outbox))
        if (name.endsWith(`-${markOf(to)}.json`)) rmSync(join(outbox, name), { force: true })
    },
  }
}

/** Ends the name of a mail's file, so that somebody's mails are found without reading all of them. */
const markOf = (to: string) => createHash('sha256').update(normEmail(to)).digest('hex').slice(0, 16)

const TIMEOUT_MS = 30_000

/** Loaded when it is first needed: it takes several megabytes of memory. */
const connect = async (url: string) =>
  (await import('nodemailer')).createTransport({
    url,
    // the password goes out only over an encrypted connection
    requireTLS: new URL(url).username !== '',
    connectionTimeout: TIMEOUT_MS,
    socketTimeout: TIMEOUT_MS,
  })
