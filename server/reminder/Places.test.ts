import { expect, test } from 'vitest'
import { Places } from './Places'

test('a line that is full holds up nobody in another, and moves on as places come free', async () => {
  const places = new Places(2)
  const begun: string[] = []
  const ends: (() => void)[] = []
  const take = (line: string, who: string) =>
    places.within(line, () => {
      begun.push(who)
      return new Promise<void>((end) => ends.push(end))
    })
  const first = take('slow', 'a')
  const failing = places.within('slow', () => Promise.reject(new Error('down')))
  await expect(failing).rejects.toThrow('down')
  for (const who of ['b', 'c', 'd']) void take('slow', who)
  void take('quick', 'e')
  expect(begun).toEqual(['a', 'b', 'e'])
  ends[0]?.()
  await first
  expect(begun).toEqual(['a', 'b', 'e', 'c'])
})
