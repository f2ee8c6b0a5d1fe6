/** Gives back what was taken; a second call does nothing. */
export type Release = () => void

/** A refusal because somebody has had their share. */
export class TooMany extends Error {}

/** Something that people hold for a while, mostly bytes of memory: so much for each of them, and so much for all together. */
export class Budget {
  private readonly held = new Map<string, number>()
  private total = 0

  constructor(
    private readonly each: number,
    private readonly all: number,
  ) {}

  /**
   * Undefined for who has used their share up. The last take may exceed it, so that one large thing always passes; and when
   * all is spent, small needs are still met, so that a greedy few don't shut the others out.
   */
  take(who: string, amount: number): Release | undefined {
    const held = this.held.get(who) ?? 0
    if (held >= this.each || (this.total >= this.all && held + amount > this.each / 32)) return undefined
    this.add(who, amount)
    let released = false
    return () => {
      if (!released) this.add(who, -amount)
      released = true
    }
  }

  private add(who: string, amount: number): void {
    const held = (this.held.get(who) ?? 0) + amount
    if (held > 0) this.held.set(who, held)
    else this.held.delete(who)
    this.total += amount
  }
}

export const KB = 1024
export const MB = 1024 * KB
