import { isIPv6 } from 'node:net'
import { resolve } from 'node:path'

/** Everything that whoever runs the server may set, each by an environment variable of the same name. */
export interface Settings {
  /** Port of the one HTTP server; 0 takes a free one. */
  port: number
  /** Address to listen on; without one, all of the machine's. */
  host?: string
  /** How many proxies stand in front of the server. Limits then count by the address that those were called from. */
  trustProxy: number
  /** Folder of the database, the photo files and the outbox. */
  dataDir: string
  /** Folder of the built app. */
  appDir: string
  /** Folder of the content pages and cards; without one, those that come with the server. */
  pagesDir?: string
  /** Address under which people reach the app. Links in mails begin with it, so it is never taken from a request. */
  publicUrl?: string
  /** smtp://user:password@host:587 or smtps://…:465; without one, mails are written to the outbox. */
  smtpUrl?: string
  /** Sender of the mails. */
  mailFrom: string
}

export function readSettings(env: Record<string, string | undefined>): Settings {
  return {
    port: port(env.PORT ?? '8080'),
    host: env.HOST === undefined ? undefined : host(env.HOST),
    trustProxy: proxies(env.TRUST_PROXY ?? '0'),
    dataDir: resolve(filled('DATA_DIR', env.DATA_DIR ?? './data')),
    appDir: resolve(filled('APP_DIR', env.APP_DIR ?? './dist')),
    pagesDir: env.PAGES_DIR === undefined ? undefined : resolve(filled('PAGES_DIR', env.PAGES_DIR)),
    publicUrl:
      env.PUBLIC_URL === undefined
        ? undefined
        : address('PUBLIC_URL', env.PUBLIC_URL, ['http:', 'https:']).replace(/\/+$/, ''),
    smtpUrl: env.SMTP_URL === undefined ? undefined : address('SMTP_URL', env.SMTP_URL, ['smtp:', 'smtps:']),
    mailFrom: mailAddress('MAIL_FROM', env.MAIL_FROM ?? 'kuvi@localhost'),
  }
}

/** Where the server is reached from its own machine. */
export const localUrl = (host: string | undefined, port: number): string =>
  `http://${!host || host === '0.0.0.0' || host === '::' ? 'localhost' : isIPv6(host) ? `[${host}]` : host}:${port}`

/** Says in one sentence which setting is wrong. */
export class SettingError extends Error {}

function port(text: string): number {
  const value = Number(text)
  if (!/^\d+$/.test(text) || value > 65_535)
    throw new SettingError(`PORT must be a number from 0 to 65535, not "${text}".`)
  return value
}

function host(text: string): string {
  if (!isIPv6(text) && !/^[\w.-]+$/.test(text))
    throw new SettingError(`HOST must be an address of this machine, such as 127.0.0.1, not "${text}".`)
  return text
}

function proxies(text: string): number {
  if (!/^\d$/.test(text))
    throw new SettingError(`TRUST_PROXY must be the number of proxies in front of the server, not "${text}".`)
  return Number(text)
}

function filled(name: string, text: string): string {
  if (!text.trim()) throw new SettingError(`${name} must name a folder, but it is empty.`)
  return text
}

function address(name: string, text: string, protocols: string[]): string {
  // the text itself may hold a password, so it isn't repeated
  if (!URL.canParse(text) || !protocols.includes(new URL(text).protocol))
    throw new SettingError(
      `${name} must be an address that begins with ${protocols.map((protocol) => `${protocol}//`).join(' or ')}.`,
    )
  return text
}

function mailAddress(name: string, text: string): string {
  if (!/^[^\s<>@]+@[^\s<>@]+$/.test(text)) throw new SettingError(`${name} must be an e-mail address, not "${text}".`)
  return text
}
