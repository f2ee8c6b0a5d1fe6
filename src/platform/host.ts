import type { NumberLocale } from '~/util/format'

export type Os = 'ios' | 'android'
/** The system's own states; the app-wide emitter translates them. */
export type RawAppState = 'active' | 'inactive' | 'background'

/** The phone and its system around the app. */
export interface Host {
  /** Which phone this is, never the toolkit's word for it (that is "web"). Fixed at load. */
  readonly os: Os
  readonly apiLevel: number
  /** True in a start by the system for a push message, when no screen is shown. */
  readonly headless: boolean
  readonly isSmallScreen: boolean
  readonly lowMemory: boolean
  readonly locale: NumberLocale
  /** The app's own server, which is also its web site unless the build names another. */
  readonly serverUrl: string
  /** Settles once a start has painted its first screen, or after a few seconds without one: for what would only hold that up. */
  afterFirstScreen(): Promise<void>
  /** Two letters, e.g. "CH"; nothing when unknown. */
  country(): string | null
  colorScheme(): 'light' | 'dark'
  appState(): RawAppState
  onAppState(handler: (state: RawAppState) => void): () => void
  /** Every uncaught error and promise rejection; the app goes on. */
  setUncaughtHandler(handler: (error: unknown, fatal: boolean) => void): void
  /** Rejects when the link can't be opened. Links of the app's own prefixes come back as "url" events. */
  openURL(url: string): Promise<void>
  canOpenURL(url: string): Promise<boolean>
  /** The app's page of the system settings, or the part of it that is named. */
  openSettings(part?: 'notifications'): Promise<void>
  /** The link that launched the app, handed out once; a plain start has none. */
  getInitialURL(): Promise<string | null>
  onURL(handler: (url: string) => void): () => void
  setClipboard(text: string): Promise<void>
  /** The system share sheet; false when it was closed without sharing. */
  shareText(message: string, options?: { title?: string }): Promise<boolean>
  /** Another tab takes over: the handler closes what is open, and the app ends once it is done. */
  onClose(handler: () => Promise<unknown>): () => void
  /** Loads the app anew, in its newest version. Does nothing when its address doesn't answer, where nothing would come up again. */
  reload(): Promise<void>
  /** Starts the app anew as it is on this device, also without a network. Where it isn't kept here, this is a `reload`. */
  restart(): Promise<void>
}
