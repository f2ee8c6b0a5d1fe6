import { EventEmitter } from '~/util/emitter'
import type { NumberLocale } from '~/util/format'
import type { Host, Os, RawAppState } from '../host'
import { afterFirstScreen } from './firstScreen'
import { askInSheet } from './page'

export interface HostOptions {
  os: Os
  serverUrl: string
  urlScheme: string
  openSettings: Host['openSettings']
  onClose: Host['onClose']
}

// an iPhone always has its own mail app; whether any other app is there, no browser tells
const OUTSIDE_SCHEMES = [
  'http:',
  'https:',
  'mailto:',
  'tel:',
  'sms:',
  ...(/iPhone|iPad/.test(globalThis.navigator?.userAgent) ? ['message:'] : []),
]

export function browserHost({ os, serverUrl, urlScheme, openSettings, onClose }: HostOptions): Host {
  const events = new EventEmitter<{ url: [string] }>()
  const isOwn = (url: string) => ['', '-alpha', '-debug'].some((variant) => url.startsWith(`${urlScheme}${variant}://`))
  const canOpen = (url: string) => isOwn(url) || (URL.canParse(url) && OUTSIDE_SCHEMES.includes(new URL(url).protocol))
  let initial = launchLink(urlScheme)

  return {
    os,
    apiLevel: os === 'android' ? 34 : 0,
    headless: false,
    isSmallScreen: Math.min(innerWidth, innerHeight) < 350 || innerHeight < 600,
    lowMemory: ((navigator as { deviceMemory?: number }).deviceMemory ?? 4) <= 1,
    locale: lateLocale(),
    serverUrl,
    afterFirstScreen,
    country,
    colorScheme: () => (matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light'),
    appState,
    onAppState(handler) {
      const tell = () => handler(appState())
      document.addEventListener('visibilitychange', tell)
      return () => document.removeEventListener('visibilitychange', tell)
    },
    setUncaughtHandler,
    canOpenURL: async (url) => canOpen(url),
    async openURL(url) {
      if (!canOpen(url)) throw new Error(`can't open '${url}'`)
      if (isOwn(url)) return events.emit('url', url)
      if (!url.startsWith('http')) return void location.assign(url)
      const opened = window.open(url, '_blank')
      if (!opened) throw new Error(`the browser blocked '${url}'`)
      opened.opener = null
    },
    openSettings,
    async getInitialURL() {
      const url = initial
      initial = null
      return url
    },
    onURL: (handler) => events.on('url', handler),
    setClipboard,
    shareText,
    onClose,
    reload,
    restart: async () => ((await isKept()) ? location.reload() : reload()),
  }
}

/** The service worker has the app's page, and with it all that a start needs. */
async function isKept(): Promise<boolean> {
  try {
    const registration = await navigator.serviceWorker?.getRegistration()
    return Boolean(registration?.active && (await caches.match('/index.html')))
  } catch (error) {
    console.warn('the app is not kept here', error)
    return false
  }
}

async function reload(): Promise<void> {
  const answer = await fetch('/', { cache: 'no-store' }).catch(() => null)
  if (answer?.ok) location.reload()
}

const appState = (): RawAppState => (document.hidden ? 'background' : 'active')

/** A page address with a path, e.g. from a mail, is a link into the app. It is taken out of the address bar, or a reload would follow it again. */
function launchLink(urlScheme: string): string | null {
  const { pathname, search } = location
  if (pathname === '/' || pathname === '/index.html') return null
  history.replaceState(history.state, '', '/')
  return `${urlScheme}://${pathname.slice(1)}${search}`
}

/** The first format that a page asks for takes the browser long, and the welcome screen shows neither time nor number. */
function lateLocale(): NumberLocale {
  let known: NumberLocale | undefined
  const locale = () => {
    known ??= readLocale()
    return known
  }
  return {
    get timeHour24() {
      return locale().timeHour24
    },
    get numberDecimal() {
      return locale().numberDecimal
    },
  }
}

function readLocale(): NumberLocale {
  const { hourCycle } = new Intl.DateTimeFormat(undefined, { hour: 'numeric' }).resolvedOptions()
  const decimal = new Intl.NumberFormat().formatToParts(1.5).find(({ type }) => type === 'decimal')
  return { timeHour24: hourCycle === 'h23' || hourCycle === 'h24', numberDecimal: decimal?.value }
}

function setUncaughtHandler(handler: (error: unknown, fatal: boolean) => void): void {
  addEventListener('error', (event) => {
    // a layout that takes two rounds to settle is reported as an error, and is none
    if (event.message.startsWith('ResizeObserver loop')) return
    handler(event.error ?? new Error(event.message), true)
  })
  addEventListener('unhandledrejection', ({ reason }) => handler(reason, false))
}

async function setClipboard(text: string): Promise<void> {
  if (navigator.clipboard) return navigator.clipboard.writeText(text)
  // without https there is only the old way
  const field = document.createElement('textarea')
  field.value = text
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  if (!copied) throw new Error('the browser refused to copy')
}

async function shareText(message: string, { title }: { title?: string } = {}): Promise<boolean> {
  if ('share' in navigator) {
    const shared = await shareByBrowser({ text: message, ...(title ? { title } : {}) })
    if (shared !== undefined) return shared
  }
  const way = await askInSheet({ title: title ?? 'Share', text: message, buttons: ['Copy', 'Mail', 'Cancel'] })
  if (way === 0) await setClipboard(message)
  if (way === 1)
    location.assign(`mailto:?subject=${encodeURIComponent(title ?? '')}&body=${encodeURIComponent(message)}`)
  return way === 0 || way === 1
}

/** True when shared, false when the user closed the sheet, nothing when the browser can't show it. */
export async function shareByBrowser(data: ShareData): Promise<boolean | undefined> {
  try {
    await navigator.share(data)
    return true
  } catch (error) {
    return error instanceof DOMException && error.name === 'AbortError' ? false : undefined
  }
}

/** WebKit hands on the system's language even where it is no language tag, such as "C". */
function country(): string | null {
  try {
    return new Intl.Locale(navigator.language).region ?? null
  } catch (error) {
    if (error instanceof RangeError) return null
    throw error
  }
}
