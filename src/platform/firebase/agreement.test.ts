import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from '../../../server/testing/kit'
import { type Device, startBackEnd } from './testKit'

/** Three devices of one user write at random, lose the network, are killed and start again; afterwards all must show what the server has. */
let backEnd: Awaited<ReturnType<typeof startBackEnd>>
beforeAll(async () => {
  backEnd = await startBackEnd()
  await backEnd.join('anna')
})
afterAll(() => backEnd.end())

for (const seed of [1, 2, 3, 4, 5, 6])
  test(`devices agree in the end, seed ${seed}`, async () => {
    const random = randomOf(seed)
    const pick = <T>(items: readonly T[]) => items[random(items.length)] as T
    const places = ['a', 'b', 'a/x', 'a/y', 'b/x/deep', 'b/x', 'c/1', 'c/2']
    const phones = await Promise.all([0, 1, 2].map(async () => follow(await backEnd.logIn('anna'), seed)))

    for (let step = 0; step < 150; step++) {
      const i = random(phones.length)
      const phone = phones[i] as ReturnType<typeof follow>
      const ref = phone.root.child(pick(places))
      const action = random(20)
      if (action < 8) ref.set(pick([step, `text ${step}`, { x: step, y: { z: true } }, [step, 'two']]))
      else if (action < 13) ref.update({ [pick(['x', 'y', 'x/z'])]: step, w: pick([null, step]) })
      else if (action < 15) ref.remove()
      else if (action < 17) phone.device.database.goOffline()
      else if (action < 19) phone.device.database.goOnline()
      else {
        await phone.device.database.saved()
        const left = new Map(phone.device.kept)
        phone.device.database.goOffline()
        phones[i] = follow(backEnd.device(left), seed)
      }
      if (random(4) === 0) await new Promise((resolve) => setTimeout(resolve, random(15)))
    }

    for (const { device } of phones) device.database.goOnline()
    await until(() => phones.every(({ device }) => ![...device.kept.keys()].some((key) => key.includes('/write/'))))
    const judge = await backEnd.logIn('anna')
    const truth = (await judge.database.ref(path(judge, seed)).once('value')).val()
    await until(() =>
      phones.every(({ shown }) => JSON.stringify(sorted(shown())) === JSON.stringify(sorted(truth))),
    ).catch(() => undefined)
    for (const { shown, rebuilt } of phones) {
      expect(shown()).toEqual(truth)
      expect(Object.fromEntries(rebuilt)).toEqual(truth ?? {})
    }
  })

const path = (device: Device, seed: number) => `userz/${device.auth.currentUser?.uid ?? uidOf(device)}/_/tree${seed}`
const uidOf = (device: Device) => JSON.parse(device.kept.get('auth/session') ?? '{}').uid as string

/** What a screen would show: the last value, and the same put together from the events of its children. */
function follow(device: Device, seed: number) {
  const root = device.database.ref(path(device, seed))
  const rebuilt = new Map<string | null, unknown>()
  let value: unknown
  root.on('value', (snapshot) => {
    value = snapshot.val()
  })
  root.on('child_added', (snapshot) => rebuilt.set(snapshot.key, snapshot.val()))
  root.on('child_changed', (snapshot) => rebuilt.set(snapshot.key, snapshot.val()))
  root.on('child_removed', (snapshot) => rebuilt.delete(snapshot.key))
  root.child('a').on('value', () => {})
  return { device, root, rebuilt, shown: () => value }
}

const sorted = (value: unknown): unknown =>
  value && typeof value === 'object'
    ? Object.entries(value)
        .sort(([a], [b]) => (a < b ? -1 : 1))
        .map(([key, item]) => [key, sorted(item)])
    : value

function randomOf(seed: number) {
  let state = seed * 7919
  return (below: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff
    return (state >>> 8) % below
  }
}
