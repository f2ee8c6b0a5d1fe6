/** Usage, crash and marketing services. Without a key in the settings they only keep what they get, readable on the developer pages. */
export interface Sinks {
  readonly analytics: {
    click(name: string): void
    event(name: string, attributes?: Record<string, unknown>): void
    screen(name: string): void
    user(userKey: string | null): void
  }
  readonly crash: {
    recordError(error: Error, name?: string): void
    log(text: string): void
    setUserId(userId: string): Promise<void>
    crash(): void
  }
  readonly attribution: {
    start(settings: AttributionSettings): Promise<void>
    event(name: string, attributes: Record<string, unknown>): Promise<void>
  }
  readonly adEvents: {
    start(settings: AdSettings): Promise<void>
    event(name: string, attributes: Record<string, unknown>): Promise<void>
  }
  readonly customerMessaging: {
    initialize(publicKey: string): Promise<void>
    setEmail(email: string): Promise<void>
    setPushToken(token: string): Promise<void>
    createEvent(event: { name: string; properties: Record<string, unknown> }): Promise<void>
    resetProfile(): Promise<void>
  }
  /** The last entries of every sink, newest last. */
  entries(): readonly SinkEntry[]
}
interface AttributionSettings {
  androidAppId: string
  iosAppId: string
  /** On iOS the service asks whether the user may be tracked. */
  trackingAuthorization: boolean
  /** How long it waits for the answer before it reports the install without one. */
  trackingAuthorizationWaitSeconds: number
}
interface AdSettings {
  advertiserTracking: boolean
  advertiserIdCollection: boolean
  autoLogAppEvents: boolean
}
export interface SinkEntry {
  at: Date
  sink: string
  call: string
  args: readonly unknown[]
}
