/** Lets work that nobody is waiting for begin after the home screen has filled. */
const held = new Set<object>()
let waiting: (() => void)[] = []
const later = (fn: () => void) => void setTimeout(fn, 0)

/** Holds such work back until the result is given to `clearForeground`. */
export function setForeground(): object {
  const token = {}
  held.add(token)
  return token
}

export function clearForeground(token: object): void {
  held.delete(token)
  if (held.size) return
  const ready = waiting
  waiting = []
  ready.forEach(later)
}

export function runInBackground(fn: () => void): void {
  if (held.size) waiting.push(fn)
  else later(fn)
}
