// Runs in the measured page before the app and notes when things happen. Instants are epoch ms, so that two pages can be compared.
const now = () => performance.timeOrigin + performance.now()
const at = (testID) => document.querySelector(`[data-testid="${testID}"]`)

/** Checks before each frame; the answer comes once that frame is drawn. */
const drawn = (isThere) =>
  new Promise((resolve) => {
    const check = () => (isThere() ? setTimeout(() => resolve(now())) : requestAnimationFrame(check))
    requestAnimationFrame(check)
  })
/** Without asking for frames meanwhile: each costs a slow phone some 5 ms, and a start that nobody measures draws none. */
const appeared = (testID) =>
  new Promise((resolve) => {
    const observer = new MutationObserver(check)
    function check() {
      if (!at(testID)) return
      observer.disconnect()
      resolve(drawn(() => at(testID)))
    }
    observer.observe(document, { attributeFilter: ['data-testid'], childList: true, subtree: true })
    check()
  })
/** The rows alone: "5m ago" above them changes by itself. */
const rowsOf = (testID) =>
  [...(at(testID)?.querySelectorAll('[data-testid="item"]') ?? [])].map((row) => row.textContent).join('\n')

const bench = {
  pressed: 0,
  stored: 0,
  /** When the database was last used. */
  used: 0,
  /** From the begin of the navigation until something stands there. */
  start: (testID) => appeared(testID).then((instant) => instant - performance.timeOrigin),
  change(testID) {
    const before = rowsOf(testID)
    return drawn(() => rowsOf(testID) !== before)
  },
  /** From the next press until the text there is another one and holds a figure. */
  async figure(testID) {
    const text = () => at(testID)?.textContent ?? ''
    const before = text()
    return (await drawn(() => text() !== before && /\d/.test(text()))) - bench.pressed
  },
  /** From the next press until a finger on the middle of that control would hit it. */
  async usable(selector) {
    const isHit = () => {
      const control = document.querySelector(selector)
      if (!control) return false
      const { left, top, width, height } = control.getBoundingClientRect()
      return control.contains(document.elementFromPoint(left + width / 2, top + height / 2))
    }
    return (await drawn(isHit)) - bench.pressed
  },
  /** The longest that the page was too busy for a press, from now until it has fetched nothing for two seconds. */
  longestHold: () =>
    new Promise((resolve) => {
      let [longest, last, fetched] = [0, now(), now()]
      new PerformanceObserver(() => {
        fetched = now()
      }).observe({ type: 'resource' })
      const next = () => {
        longest = Math.max(longest, now() - last)
        last = now()
        if (last - fetched < 2000) setTimeout(next, 4)
        else resolve(longest)
      }
      next()
    }),
  /** The columns of the history that are in sight, and how many of them are drawn with their records. */
  columns() {
    const strip = document.querySelector('[aria-label="Days"]')
    const frame = strip?.getBoundingClientRect()
    const isInSight = (day) => {
      const { left, right } = day.getBoundingClientRect()
      return left >= frame.left && right <= frame.right
    }
    const filled = [...(strip?.querySelectorAll('[role="img"]') ?? [])].filter(isInSight).length
    return { filled, isAtEnd: strip && strip.clientWidth - strip.scrollLeft >= strip.scrollWidth - 1 }
  },
  /** From the next press until a week stands there, in ms. */
  week: () => drawn(() => bench.columns().filled === 7).then((instant) => instant - bench.pressed),
  /** The time between frames from the next touch until the history has come to rest, and its columns at that moment. */
  swipe: () =>
    new Promise((resolve) => {
      const frames = []
      let last = 0
      let frame
      const next = (time) => {
        if (last) frames.push(time - last)
        last = time
        frame = requestAnimationFrame(next)
      }
      addEventListener('touchstart', () => requestAnimationFrame(next), { once: true, passive: true })
      const onRest = () => {
        cancelAnimationFrame(frame)
        resolve({ frames, ...bench.columns() })
      }
      const strip = document.querySelector('[aria-label="Days"]')
      addEventListener('touchend', () => strip.addEventListener('scrollend', onRest, { once: true }), { once: true })
    }),
  /** Notes the time between frames and how far anything scrolls up or down, until the function that it gives is called. */
  scrolling() {
    const seen = { frames: [], moved: 0 }
    const tops = new Map([...document.querySelectorAll('*')].map((node) => [node, node.scrollTop]))
    const onScroll = ({ target }) => {
      seen.moved += Math.abs(target.scrollTop - tops.get(target)) || 0
      tops.set(target, target.scrollTop)
    }
    let last = 0
    let frame
    const next = (time) => {
      if (last) seen.frames.push(time - last)
      last = time
      frame = requestAnimationFrame(next)
    }
    addEventListener('touchstart', () => requestAnimationFrame(next), { once: true, passive: true })
    addEventListener('scroll', onScroll, { capture: true, passive: true })
    return () => {
      cancelAnimationFrame(frame)
      removeEventListener('scroll', onScroll, { capture: true })
      return seen
    }
  },
  /** How long the app's own database takes for one row and a flush, in ms. */
  async bareInserts(count) {
    const run = (sql) =>
      new Promise((resolve) => {
        const id = `bare${Math.random()}`
        database.worker.addEventListener('message', function answer({ data }) {
          if (data.id !== id) return
          this.removeEventListener('message', answer)
          resolve()
        })
        database.worker.postMessage({ id, body: { call: 'run', db: database.name, statement: { sql, params: [] } } })
      })
    await run('create table bare (json text)')
    const times = []
    for (let i = 0; i < count; i++) {
      const begin = performance.now()
      await run(`insert into bare values ('${'x'.repeat(200)}')`)
      times.push(performance.now() - begin)
    }
    await run('drop table bare')
    return times
  },
}
globalThis.bench = bench
addEventListener('click', () => Object.assign(bench, { pressed: now(), stored: 0 }), { capture: true })

const database = {}
let save
globalThis.Worker = class extends Worker {
  constructor(...given) {
    super(...given)
    // the first listener: the app's own draws before it returns
    this.addEventListener('message', ({ data }) => {
      bench.used = now()
      // the back end sends it again a moment later
      if (data?.id !== undefined && data.id === save) bench.stored ||= now()
    })
  }
  postMessage(message, ...rest) {
    const { call, db, statements } = message?.body ?? {}
    if (call === 'runAll') Object.assign(database, { worker: this, name: db })
    if (call === 'runAll' && statements.some(({ sql }) => sql.startsWith('insert into trackz'))) save = message.id
    super.postMessage(message, ...rest)
  }
}
