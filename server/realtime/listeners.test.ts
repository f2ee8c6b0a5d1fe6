import { expect, test, vi } from 'vitest'
import { range } from '../../src/util/list'
import { type Listener, Listeners } from './listeners'

test('a change reaches all who listen there or above, and those below it as long as there is time', () => {
  const listeners = new Listeners()
  const outcomes = new Map<string, string>()
  const listen = (path: string, query: Listener['query'] = null) =>
    listeners.add({
      path,
      query,
      changed: () => {
        outcomes.set(path, 'told')
        // as long as a client may take that listens at very many places
        vi.advanceTimersByTime(30)
      },
      drop: () => outcomes.set(path, 'starts over'),
    })
  vi.useFakeTimers()
  for (const i of range(4)) listen(`userz/anna/_/${i}`)
  for (const path of ['userz/anna', 'userz/anna/_']) listen(path)
  listeners.tell([['userz/anna/_', { name: 'Anna' }]])
  vi.useRealTimers()
  expect(outcomes.get('userz/anna')).toBe('told')
  expect(outcomes.get('userz/anna/_')).toBe('told')
  const below = range(4).map((i) => outcomes.get(`userz/anna/_/${i}`))
  expect(below).toEqual(['told', 'told', 'starts over', 'starts over'])
})
