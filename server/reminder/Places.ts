/** So many places for each name. Whoever finds none waits in line, and holds up nobody of another name. */
export class Places {
  private readonly lines = new Map<string, { taken: number; waiting: (() => void)[] }>()

  constructor(private readonly count: number) {}

  async within<T>(name: string, work: () => Promise<T>): Promise<T> {
    const line = this.lines.get(name) ?? { taken: 0, waiting: [] }
    this.lines.set(name, line)
    if (line.taken < this.count) line.taken++
    else await new Promise<void>((go) => line.waiting.push(go))
    try {
      return await work()
    } finally {
      const next = line.waiting.shift()
      // the place passes on as it is
      if (next) next()
      else if (--line.taken === 0) this.lines.delete(name)
    }
  }
}

/** Devices that are sent to at the same time: a service that doesn't answer holds each place for a while. */
export class SendingPlaces {
  private readonly ofAccount = new Places(3)
  private readonly ofService = new Places(20)

  within<T>(uid: string, service: string, work: () => Promise<T>): Promise<T> {
    return this.ofAccount.within(uid, () => this.ofService.within(service, work))
  }
}
