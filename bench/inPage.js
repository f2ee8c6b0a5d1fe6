// Runs in the measured page before the app and notes when things happen. Instants are epoch ms, so that two pages can be compared.
const now = () => performance.timeOrigin + performance.now()
const at = (testID) => document.querySelector(`[data-testid="${testID}"]`)

/** Checks before each frame; the answer comes once that frame is drawn. */
const drawn = (isThere) =>
  new Promise((resolve) => {
    const check = () => (isThere() ? setTimeout(() => resolve(now())) : requestAnimationFrame(check))
    requestAnimationFrame(check)
  })
/** The rows alone: "5m ago" above them changes by itself. */
const rowsOf = (testID) => [...(at(testID)?.querySelectorAll('[data-testid="item"]') ?? [])].map((row) => row.textContent).join('\n')

const bench = {
  pressed: 0,
  stored: 0,
  /** When the database was last used. */
  used: 0,
  /** From the begin of the navigation until something stands there. */
  start: (testID) => drawn(() => at(testID)).then((instant) => instant - performance.timeOrigin),
  change(testID) {
    const before = rowsOf(testID)
    return drawn(() => rowsOf(testID) !== before)
  },
  /** The time between frames, in ms, for that long. */
  frames: (durationMs) =>
    new Promise((resolve) => {
      const frames = []
      const begin = performance.now()
      let last = 0
      const next = (time) => {
        if (last) frames.push(time - last)
        last = time
        if (performance.now() - begin < durationMs) requestAnimationFrame(next)
        else resolve(frames)
      }
      requestAnimationFrame(next)
    }),
  /** A worker that writes a page of a file and flushes it, as a database can't do without. */
  async bareWrites(count) {
    const work = async () => {
      const folder = await navigator.storage.getDirectory()
      const file = await (await folder.getFileHandle('bare', { create: true })).createSyncAccessHandle()
      const page = new Uint8Array(4096)
      let offset = 0
      self.onmessage = () => {
        offset += file.write(page, { at: offset })
        file.flush()
        self.postMessage('done')
      }
      self.postMessage('ready')
    }
    const worker = new Worker(URL.createObjectURL(new Blob([`(${work})()`])))
    const answer = () => new Promise((resolve) => worker.addEventListener('message', resolve, { once: true }))
    await answer()
    const times = []
    for (let i = 0; i < count; i++) {
      const begin = performance.now()
      worker.postMessage('write')
      await answer()
      times.push(performance.now() - begin)
    }
    worker.terminate()
    return times
  },
}
globalThis.bench = bench
addEventListener('click', () => Object.assign(bench, { pressed: now(), stored: 0 }), { capture: true })

const { postMessage } = Worker.prototype
const known = new WeakSet()
let save
Worker.prototype.postMessage = function (message, ...rest) {
  if (!known.has(this)) {
    known.add(this)
    this.addEventListener('message', ({ data }) => {
      bench.used = now()
      // the back end sends it again a moment later
      if (data?.id !== undefined && data.id === save) bench.stored ||= now()
    })
  }
  const { call, statements } = message?.body ?? {}
  if (call === 'runAll' && statements.some(({ sql }) => sql.startsWith('insert into trackz'))) save = message.id
  return postMessage.call(this, message, ...rest)
}
