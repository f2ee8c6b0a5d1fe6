/** A stored record or a deletion mark, as far as it tells which write it came from. */
export interface Written {
  readonly [field: string]: unknown
}

/**
 * What this device wrote since it was started. The back end sends every write back: after two quick saves, the echo of the
 * first would put the older text back on the screen, and into an open editor, until the second one's echo comes.
 */
export class OwnWritez {
  private readonly latest = new Map<string, Written>()
  private readonly replaced = new Set<string>()

  add(key: string, write: Written): void {
    const before = this.latest.get(key)
    // an older write that was stored later (by a watch) loses at the back end, which then sends the newer one once more
    if (before && timeOf(write) >= timeOf(before)) this.replaced.add(tokenOf(key, before))
    this.latest.set(key, write)
  }

  /** When the record was last changed here; 0 when it wasn't. */
  changedDt(key: string): number {
    return timeOf(this.latest.get(key) ?? {})
  }

  isReplaced(key: string, value: Written): boolean {
    return this.replaced.has(tokenOf(key, value))
  }
}

export const timeOf = ({ deleteDt, updateDt }: Written): number => Number(deleteDt ?? updateDt ?? 0)
const tokenOf = (key: string, { deleteDt, etag }: Written): string => `${key} ${deleteDt ?? etag}`
