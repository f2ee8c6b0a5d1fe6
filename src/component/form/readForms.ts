/**
 * The routes whose form has been read, so that it asks before it is left. One that came back after a restart can't do so at once: whatever
 * closed it earlier would take its input along.
 */
const keys = new Set<string>()
const listeners = new Set<() => void>()

export const readForms = {
  has: (routeKey: string): boolean => keys.has(routeKey),
  /** Returns the function to call when the form has gone. */
  add(routeKey: string): () => void {
    keys.add(routeKey)
    for (const listener of [...listeners]) listener()
    return () => void keys.delete(routeKey)
  },
  subscribe(listener: () => void): () => void {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}
