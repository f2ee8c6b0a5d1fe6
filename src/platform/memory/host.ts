import { EventEmitter } from '~/util/emitter'
import type { NumberLocale } from '~/util/format'
import type { Host, Os, RawAppState } from '../host'

export interface MemoryHostOptions {
  os?: Os
  apiLevel?: number
  headless?: boolean
  isSmallScreen?: boolean
  lowMemory?: boolean
  locale?: NumberLocale
  country?: string | null
  colorScheme?: 'light' | 'dark'
  initialURL?: string | null
}

/** A system whose state tests set, and which remembers what the app asked of it. */
export class MemoryHost implements Host {
  readonly os: Os
  readonly apiLevel: number
  readonly headless: boolean
  readonly isSmallScreen: boolean
  readonly lowMemory: boolean
  readonly locale: NumberLocale
  readonly serverUrl = 'https://kuvi.example'
  /** What the app asked of the system, oldest first. */
  readonly opened: string[] = []
  readonly shared: string[] = []
  clipboard = ''
  /** The user closes the share sheet without sharing. */
  cancelsShare = false
  scheme: 'light' | 'dark'
  private state: RawAppState
  private initialURL: string | null
  private uncaught: ((error: unknown, fatal: boolean) => void) | undefined
  private readonly events = new EventEmitter<{ state: [RawAppState]; url: [string] }>()

  constructor(private readonly options: MemoryHostOptions) {
    this.os = options.os ?? 'ios'
    this.apiLevel = options.apiLevel ?? 34
    this.headless = options.headless ?? false
    this.isSmallScreen = options.isSmallScreen ?? false
    this.lowMemory = options.lowMemory ?? false
    this.locale = options.locale ?? { timeHour24: false, numberDecimal: '.' }
    this.scheme = options.colorScheme ?? 'light'
    this.state = this.headless ? 'background' : 'active'
    this.initialURL = options.initialURL ?? null
  }

  afterFirstScreen = async () => undefined
  country = () => this.options.country ?? null
  colorScheme = () => this.scheme
  appState = () => this.state
  onAppState = (handler: (state: RawAppState) => void) => this.events.on('state', handler)
  onURL = (handler: (url: string) => void) => this.events.on('url', handler)

  setAppState(state: RawAppState): void {
    this.state = state
    this.events.emit('state', state)
  }

  /** A link into the app arrives while it runs. */
  receiveURL(url: string): void {
    this.events.emit('url', url)
  }

  setUncaughtHandler(handler: (error: unknown, fatal: boolean) => void): void {
    this.uncaught = handler
  }
  throwUncaught(error: unknown, fatal = false): void {
    this.uncaught?.(error, fatal)
  }

  async canOpenURL(url: string): Promise<boolean> {
    return URL.canParse(url)
  }
  async openURL(url: string): Promise<void> {
    if (!URL.canParse(url)) throw new Error(`can't open '${url}'`)
    this.opened.push(url)
  }
  async openSettings(): Promise<void> {
    this.opened.push('settings')
  }
  async getInitialURL(): Promise<string | null> {
    const url = this.initialURL
    this.initialURL = null
    return url
  }
  async setClipboard(text: string): Promise<void> {
    this.clipboard = text
  }
  async shareText(message: string): Promise<boolean> {
    if (this.cancelsShare) return false
    this.shared.push(message)
    return true
  }
  private readonly closers = new Set<() => Promise<unknown>>()
  onClose(handler: () => Promise<unknown>): () => void {
    this.closers.add(handler)
    return () => this.closers.delete(handler)
  }
  /** The system ends the app. */
  async close(): Promise<void> {
    for (const close of [...this.closers].reverse()) await close()
  }
  async reload(): Promise<void> {
    this.opened.push('reload')
  }
  async restart(): Promise<void> {
    this.opened.push('restart')
  }
}
