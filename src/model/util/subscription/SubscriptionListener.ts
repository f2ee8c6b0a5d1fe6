/** A store that wants to hear of the changes under its path. */
export interface SubscriptionListener {
  onSubscriptionError(error: unknown, isWarning: boolean): void
  /** A stream was attached: catch up. `reconnect` follows once the connection is back. */
  onSubscriptionConnect(opts: { reconnect?: boolean }): void
  /** From now on, changes are missed. */
  onSubscriptionDisconnect(): void
  onSubscriptionUpdate(batch: unknown): void
}
