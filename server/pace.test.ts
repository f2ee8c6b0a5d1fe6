import { expect, test, vi } from 'vitest'
import { wait } from '../src/util/async'
import { range } from '../src/util/list'
import { CallerGone, Pace } from './pace'

/** Keeps the thread busy for so long. */
function work(ms: number) {
  const end = performance.now() + ms
  while (performance.now() < end);
}

test('all who want much have their turns, also those who join later, and others hardly wait for them', async () => {
  const pace = new Pace()
  const done: string[] = []
  const crowd = range(4).map((i) => `greedy${i}`)
  for (const who of crowd) pace.run(who, () => work(400))
  const ask = (who: string) =>
    pace.inTurn(who, () => {
      done.push(who)
      work(10)
    })
  const all = crowd.flatMap((who) => [ask(who), ask(who)])
  await ask('greedy0')
  const late = ask('greedy1')
  const begin = performance.now()
  await pace.inTurn('modest', () => done.push('modest'))
  expect(performance.now() - begin).toBeLessThan(100)
  await Promise.all([...all, late])
  expect(crowd.map((who) => done.filter((each) => each === who).length)).toEqual([3, 3, 2, 2])
  // one piece each before anybody has a second
  expect(new Set(done.filter((who) => who !== 'modest').slice(0, 4)).size).toBe(4)
})

test('the pause that those who want much have to make ends for who wants little', async () => {
  const pace = new Pace()
  for (const ms of [400, 400]) pace.run('greedy', () => work(ms))
  const late = pace.inTurn('greedy', () => undefined)
  await wait(20)
  const begin = performance.now()
  // in the same round as others, so that they have to stand in line
  pace.run('other', () => work(12))
  await new Promise<void>((resolve) => pace.turn('modest', resolve))
  expect(performance.now() - begin).toBeLessThan(100)
  await late
})

test('who waits has a turn, however much those take who come later', async () => {
  const pace = new Pace()
  let pieces = 0
  let isServed = false
  const come = () => {
    pace.turn(`${pieces}`, () => pace.run(`${pieces}`, () => work(12)))
    if (!isServed && pieces < 50) setImmediate(come)
    if (++pieces === 1) pace.turn('patient', () => (isServed = true))
  }
  come()
  await vi.waitFor(() => expect(isServed).toBe(true), 3000)
  expect(pieces).toBeLessThan(10)
})

test('nothing is done for who has hung up while waiting, and a failure holds up nobody', async () => {
  const pace = new Pace()
  pace.run('a', () => work(400))
  let count = 0
  const gone = pace.inTurn(
    'a',
    () => count++,
    () => true,
  )
  const failed = pace.inTurn('a', () => {
    throw new Error('broken')
  })
  await expect(gone).rejects.toBeInstanceOf(CallerGone)
  await expect(failed).rejects.toThrow('broken')
  expect([await pace.inTurn('a', () => 'served'), count]).toEqual(['served', 0])
})
