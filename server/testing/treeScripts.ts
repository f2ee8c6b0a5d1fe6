/** What a script uses of a tree client. The official SDK and the app's own client both have it. */
export interface ScriptDatabase {
  ref(path: string): ScriptRef
  goOffline(): void
  goOnline(): void
}
interface ScriptSnapshot {
  readonly key: string | null
  val(): unknown
}
type Event = 'value' | 'child_added' | 'child_changed' | 'child_removed'
interface ScriptQuery {
  on(event: Event, handler: (snapshot: ScriptSnapshot) => void, onCancel?: (error: Error) => void): unknown
  off(): void
  once(event: 'value'): Promise<ScriptSnapshot>
  orderByKey(): ScriptQuery
  limitToFirst(n: number): ScriptQuery
}
interface ScriptRef extends ScriptQuery {
  child(path: string): ScriptRef
  set(value: unknown): Promise<unknown>
  update(values: Record<string, unknown>): Promise<unknown>
  remove(): Promise<unknown>
  transaction(step: (value: unknown) => unknown): Promise<{ committed: boolean }>
  onDisconnect(): { remove(): Promise<unknown> }
}

interface Script {
  name: string
  /** `a` and `b` are one empty node as two devices of its user reach it; `seeing` waits for so many events. */
  run(tools: {
    a: ScriptRef
    b: ScriptRef
    offline: (off: boolean) => void
    see: (event: unknown) => void
    seeing: (count: number) => Promise<void>
  }): Promise<unknown>
  /** What was seen, in order. */
  seen: unknown[]
  /** The tree that is left. */
  left: unknown
}

/** Scripts that every client of the tree must see alike. */
export const treeScripts: Script[] = [
  {
    name: 'a value arrives on the other device, and its parts change',
    async run({ a, b, see, seeing }) {
      await a.set({ name: 'Mia', list: ['x', 'y'], none: null, empty: {} })
      b.on('value', (snapshot) => see(snapshot.val()))
      await seeing(1)
      await a.child('name').set('Ada')
      await a.child('list').remove()
      await seeing(3)
    },
    seen: [{ name: 'Mia', list: ['x', 'y'] }, { name: 'Ada', list: ['x', 'y'] }, { name: 'Ada' }],
    left: { name: 'Ada' },
  },
  {
    name: 'an update of several paths is one event',
    async run({ a, b, see, seeing }) {
      await a.set({ x: { one: 1 }, y: 2, kept: true })
      b.on('value', (snapshot) => see(snapshot.val()))
      await seeing(1)
      await a.update({ 'x/two': 2, y: null, z: 'new' })
      await seeing(2)
    },
    seen: [
      { x: { one: 1 }, y: 2, kept: true },
      { x: { one: 1, two: 2 }, kept: true, z: 'new' },
    ],
    left: { x: { one: 1, two: 2 }, kept: true, z: 'new' },
  },
  {
    name: 'children come and go, in key order',
    async run({ a, b, see, seeing }) {
      await a.update({ k2: 2, k1: 1, 10: 'ten', 9: 'nine' })
      b.orderByKey().on('child_added', (snapshot) => see(`+${snapshot.key}`))
      b.on('child_removed', (snapshot) => see(`-${snapshot.key} ${snapshot.val()}`))
      await seeing(4)
      await a.child('k3').set(3)
      await a.child('k1').remove()
      await seeing(6)
    },
    seen: ['+9', '+10', '+k1', '+k2', '+k3', '-k1 1'],
    left: { 9: 'nine', 10: 'ten', k2: 2, k3: 3 },
  },
  {
    name: 'a window of the first child moves on',
    async run({ a, b, see, seeing }) {
      await a.update({ k1: 1, k2: 2 })
      b.orderByKey()
        .limitToFirst(1)
        .on('value', (snapshot) => see(snapshot.val()))
      await seeing(1)
      await a.child('k1').remove()
      await seeing(2)
      await a.child('k2').remove()
      await seeing(3)
    },
    seen: [{ k1: 1 }, { k2: 2 }, null],
    left: null,
  },
  {
    name: 'transactions of two devices both count',
    async run({ a, b, see }) {
      const step = (value: unknown) => (typeof value === 'number' ? value : 0) + 1
      const results = await Promise.all([a, b, a, b, a, b].map((ref) => ref.transaction(step)))
      see(results.every((result) => result.committed))
    },
    seen: [true],
    left: 6,
  },
  {
    name: 'keys that look like numbers have one order, and so one hash',
    async run({ a, b, see }) {
      await a.set({ a: 1, 10: 1, '01': 1, 2: 1, '-0': 1, '-2147483648': 1 })
      see((await b.transaction(() => 'replaced')).committed)
    },
    seen: [true],
    left: 'replaced',
  },
  {
    name: 'a transaction that finds what it wanted to write leaves it',
    async run({ a, b, see }) {
      await a.set({ photoV1: 'first' })
      const { committed } = await b.transaction((value) =>
        value && typeof value === 'object' && 'photoV1' in value ? undefined : { photoV1: 'second' },
      )
      see(committed)
    },
    seen: [false],
    left: { photoV1: 'first' },
  },
  {
    name: 'the server removes what a lost device left',
    async run({ a, b, see, offline, seeing }) {
      await a.child('entry').onDisconnect().remove()
      await a.child('entry').set(true)
      b.child('entry').on('value', (snapshot) => see(snapshot.val()))
      await seeing(1)
      offline(true)
      await seeing(2)
      offline(false)
    },
    seen: [true, null],
    left: null,
  },
  {
    name: 'the server puts in its own time',
    async run({ a, see }) {
      await a.set({ at: { '.sv': 'timestamp' } })
      const { at } = (await a.once('value')).val() as { at: number }
      see(Math.abs(at - Date.now()) < 5000)
      await a.remove()
    },
    seen: [true],
    left: null,
  },
  {
    name: 'writes made offline arrive in order',
    async run({ a, b, see, offline, seeing }) {
      b.on('value', (snapshot) => see(snapshot.val()))
      await seeing(1)
      offline(true)
      const writes = [a.set({ n: 1 }), a.child('n').set(2), a.update({ m: 3 })]
      await seeing(1)
      offline(false)
      await Promise.all(writes)
      await seeing(4)
    },
    seen: [null, { n: 1 }, { n: 2 }, { n: 2, m: 3 }],
    left: { n: 2, m: 3 },
  },
  {
    name: 'a text of 200,000 characters and strange keys survive',
    async run({ a, b, see }) {
      // no character of two halves: the official client tears them apart between two frames
      const long = 'ä€xy'.repeat(50_000)
      await a.set({ long, __proto__x: 1, 'a b': { é: '\u2028"\\' } })
      const value = (await b.once('value')).val() as { long: string }
      see(value.long === long)
      await a.child('long').remove()
    },
    seen: [true],
    left: { __proto__x: 1, 'a b': { é: '\u2028"\\' } },
  },
]

/** Runs one script with two devices of one user, and gives what to compare with its `seen` and `left`. */
export async function runTreeScript(
  script: Script,
  a: ScriptDatabase,
  b: ScriptDatabase,
  path: string,
): Promise<{ seen: unknown[]; left: unknown }> {
  const seen: unknown[] = []
  const [refA, refB] = [a.ref(path), b.ref(path)]
  await script.run({
    a: refA,
    b: refB,
    offline: (off) => (off ? a.goOffline() : a.goOnline()),
    see: (event) => seen.push(event),
    async seeing(count) {
      for (let waited = 0; seen.length < count && waited < 10_000; waited += 10)
        await new Promise((resolve) => setTimeout(resolve, 10))
      // one too many would come now
      await new Promise((resolve) => setTimeout(resolve, 30))
    },
  })
  refB.off()
  refB.child('entry').off()
  return { seen, left: (await refB.once('value')).val() }
}
