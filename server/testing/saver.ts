import { wait } from '../../src/util/async'
import { Wire } from './wire'

/** Somebody who saves again and again, in a process of their own: what attackers hear would hold up the clock of theirs. */
const [port, token, family] = process.argv.slice(2)
const wire = await Wire.open(Number(port), token)
let times: number[] = []
let isAsked = false
process.on('message', () => {
  isAsked = true
})
process.on('disconnect', () => process.exit())

for (let count = 0; ; count++) {
  const begin = performance.now()
  const now = Date.now()
  const record = { type: 'NOTE', beginDt: now, updateDt: now, etag: `e${count}` }
  const p = `instreamz/familyz/family${family}/trackz/user${family}/other${count}`
  const status = await wire.ask('p', { p, d: { value: { [`other${count}`]: record } } })
  if (status !== 'ok') throw new Error(`somebody else's save was answered with ${status}`)
  times.push(performance.now() - begin)
  // the times since the question before
  if (isAsked && times.length >= 5) {
    process.send?.(times)
    times = []
    isAsked = false
  }
  await wait(100)
}
