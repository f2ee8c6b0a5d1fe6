import { pushKey } from '../../src/util/dbKey'
import type { Phone } from './kit'

type Row = Record<string, unknown>

/** What the app does with a family's records, in its plainest form: saves into the queue, listens to its stream, syncs when it attaches. */
export class Device {
  readonly rows = new Map<string, Row>()
  /** Saves that the server has confirmed. */
  readonly confirmed: [key: string, row: Row][] = []
  private syncKey: string | undefined
  private detach = () => {}
  private working: Promise<unknown> = Promise.resolve()

  constructor(
    readonly phone: Phone,
    readonly familyKey: string,
  ) {}

  open(): void {
    this.phone.database.ref('.info/connected').on('value', (snapshot) => {
      this.detach()
      this.detach = () => {}
      if (snapshot.val() === true) this.attach()
    })
  }

  save(key: string, fields: Row): Promise<void> {
    const row = 'deleteDt' in fields ? fields : { type: 'DIAPER', beginDt: 1, ...fields, etag: pushKey() }
    this.apply(key, row)
    return this.phone.database
      .ref(`instreamz/familyz/${this.familyKey}/trackz/${this.phone.uid}`)
      .push()
      .update({ value: { [key]: row } })
      .then(() => void this.confirmed.push([key, row]))
  }

  /** The rows as text, to compare devices. */
  state(): string {
    return JSON.stringify([...this.rows].sort(([a], [b]) => (a < b ? -1 : 1)).map(([key, row]) => [key, row.etag]))
  }

  sync(): Promise<void> {
    const run = async () => {
      const { nextSyncKey, trackz } = (await this.phone.call('/family/trackz/sync2', {
        familyKey: this.familyKey,
        prevSyncKey: this.syncKey,
      })) as {
        nextSyncKey: string
        trackz: Record<string, Row>
      }
      for (const [key, row] of Object.entries(trackz)) this.apply(key, row)
      this.syncKey = nextSyncKey ?? undefined
    }
    const done = this.working.then(run)
    this.working = done.catch(() => {})
    return done
  }

  private attach(): void {
    const { database, uid } = this.phone
    const path = `familyz/${this.familyKey}/trackz/${uid}`
    const entry = database.ref(`subscriptionz/${path}`).push()
    const stream = database.ref(`streamz/${path}/${entry.key}`)
    void entry.onDisconnect().remove()
    void entry.set(true)
    void stream.onDisconnect().remove()
    const query = stream.orderByKey()
    query.on('child_added', (snapshot) => {
      const batch = snapshot.val() as Record<string, Row>
      void stream.update({ [snapshot.key as string]: null })
      // a sync under way may bring older versions than this batch, so the batch waits for it
      this.working = this.working.then(() => {
        for (const [key, row] of Object.entries(batch)) this.apply(key, row)
      })
    })
    this.detach = () => query.off()
    this.sync().catch(() => {})
  }

  private apply(key: string, row: Row): void {
    if ('deleteDt' in row) this.rows.delete(key)
    else this.rows.set(key, row)
  }
}
