type Handler<A extends unknown[]> = (...args: A) => void
type Events = Record<string, unknown[]>

/**
 * Handlers by event name. A handler may be registered with a context, which becomes its `this` and is part of its identity.
 * `firstListenerAdded` and `lastListenerRemoved` let an owner listen to its own source only while somebody listens to it.
 */
export class EventEmitter<E extends Events = Events> {
  private readonly handlerz = new Map<keyof E, { handler: Handler<never>; context: unknown }[]>()

  on<K extends keyof E>(event: K, handler: Handler<E[K]>, context?: unknown): () => void {
    const list = this.handlerz.get(event) ?? []
    const first = this.listenerCount(event) === 0
    this.handlerz.set(event, [...list, { handler: handler as Handler<never>, context }])
    if (first) this.firstListenerAdded(event)
    return () => this.off(event, handler, context)
  }

  off<K extends keyof E>(event: K, handler: Handler<E[K]>, context?: unknown): void {
    const list = this.handlerz.get(event) ?? []
    const index = list.findIndex((entry) => entry.handler === (handler as Handler<never>) && entry.context === context)
    if (index < 0) return
    this.handlerz.set(event, list.toSpliced(index, 1))
    if (list.length === 1) this.lastListenerRemoved(event)
  }

  emit<K extends keyof E>(event: K, ...args: E[K]): void {
    // the list is replaced on every change, so a handler may remove itself or others while it runs
    for (const { handler, context } of this.handlerz.get(event) ?? [])
      (handler as Handler<unknown[]>).apply(context, args)
  }

  listenerCount(event: keyof E): number {
    return this.handlerz.get(event)?.length ?? 0
  }

  protected firstListenerAdded(_event: keyof E): void {}
  protected lastListenerRemoved(_event: keyof E): void {}
}
