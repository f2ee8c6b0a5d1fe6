/** "FEED.BOTTLE" gives "feedBottle", "PARENT_SLEEP" gives "parentSleep". */
export const camelCase = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+([a-z0-9])/g, (_, next: string) => next.toUpperCase())
    .replace(/[^a-zA-Z0-9]/g, '')

/** The text as a pattern that matches just itself. */
export const regexpLiteral = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')

/**
 * Every run of characters other than letters, digits, "-", "_" and "~" as "%XX" per byte of UTF-8. An invitation is found
 * by the key that this makes of an e-mail address, so the app and the back end must share this one copy.
 */
export function urlEncodeNonAlphanum(text: string): string {
  const bytes = new TextEncoder().encode(text)
  let result = ''
  for (const byte of bytes) {
    const char = String.fromCharCode(byte)
    result += /[A-Za-z0-9\-_~]/.test(char) ? char : `%${byte.toString(16).toUpperCase().padStart(2, '0')}`
  }
  return result
}

/** The decoded text, or the text itself when it isn't valid encoding. */
export function urlDecodeFallback(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** A random id that sorts by the given time. */
export function createId(epochMs: number): string {
  const random = crypto.getRandomValues(new Uint32Array(2))
  return epochMs.toString(36).padStart(9, '0') + Array.from(random, (n) => n.toString(36).padStart(7, '0')).join('')
}

export const normEmail = (text: string | null | undefined): string => (text ?? '').trim().toLowerCase()
export const normName = (text: string | null | undefined): string => (text ?? '').replace(/\s+/g, ' ').trim()

export const upperFirst = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1)
export const twoDigits = (count = 0): string => String(count).padStart(2, '0')
