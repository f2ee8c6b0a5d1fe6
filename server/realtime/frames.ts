/** The longest message that a client may send, all of its frames together. */
export const MAX_MESSAGE = 16 * 1024 * 1024

class BadFrame extends Error {}

/** Puts a client's frames together: a message longer than one frame follows a frame that holds just the number of its parts. */
export class FrameReader {
  private parts: string[] = []
  private missing = 0
  private length = 0

  get isBetweenMessages(): boolean {
    return this.missing === 0
  }

  /** Gives the message that this frame completes, if it does. */
  read(frame: string): unknown {
    if (this.missing === 0) {
      if (frame === '0') return undefined
      if (/^\d{1,6}$/.test(frame)) {
        this.missing = Number(frame)
        return undefined
      }
      return parse(frame)
    }
    this.parts.push(frame)
    this.length += frame.length
    if (this.length > MAX_MESSAGE) throw new BadFrame('message too long')
    if (--this.missing > 0) return undefined
    const text = this.parts.join('')
    this.parts = []
    this.length = 0
    return parse(text)
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new BadFrame('not JSON')
  }
}
