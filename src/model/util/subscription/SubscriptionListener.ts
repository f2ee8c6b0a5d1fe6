/** A store that wants to hear of the changes under its path. */
export class SubscriptionListener {
  onSubscriptionError(_error: unknown, _isWarning: boolean): void {}
  /** A stream was attached: catch up. `reconnect` follows once the connection is back. */
  onSubscriptionConnect(_opts: { reconnect?: boolean }): void {}
  /** From now on, changes are missed. */
  onSubscriptionDisconnect(): void {}
  onSubscriptionUpdate(_batch: unknown): void {}
}
