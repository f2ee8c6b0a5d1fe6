import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { TrackForm } from '~/commons/types'
import { startBackEnd } from '~/platform/firebase/testKit'
import { wait } from '~/util/async'
import { range } from '~/util/list'
import { type BackEnd, callAction, createFamily, FamilyPhone, openDatabase } from './testKit'

let backEnd: BackEnd
beforeAll(async () => {
  backEnd = await startBackEnd()
})
afterAll(() => backEnd.end())

/** The same numbers for the same seed (mulberry32). */
function seeded(seed: number): (below: number) => number {
  let state = seed
  return (below) => {
    state = (state + 0x6d2b79f5) | 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) % below
  }
}

async function startFamily(seed: number): Promise<FamilyPhone[]> {
  const names = ['ann', 'bob', 'cy'].map((name) => `${name}${seed}`)
  const devices = await Promise.all(names.map((name) => backEnd.join(name)))
  const [owner, ...others] = devices as [(typeof devices)[0], ...typeof devices]
  const family = await createFamily(owner, `family${seed}`)
  for (const [i, device] of others.entries()) {
    await callAction(owner, '/familyInvite/create', {
      email: `${names[i + 1]}@example.org`,
      familyKey: family.familyKey,
      name: 'x',
    })
    await callAction(device, '/familyInvite/join', { familyKey: family.familyKey, multiFamily: true })
  }
  const phones: FamilyPhone[] = []
  for (const device of devices) phones.push(new FamilyPhone(device, await openDatabase(), family))
  for (const phone of phones) await phone.dao.open()
  return phones
}

/** The process ends at this moment; what the device has stored is all that the next start finds. */
async function killAndRestart(phone: FamilyPhone): Promise<FamilyPhone> {
  phone.device.database.goOffline()
  const kept = new Map(phone.device.kept)
  await phone.dao.close()
  await phone.device.close()
  const device = backEnd.device(kept)
  await new Promise((resolve) => device.auth.onAuthStateChanged((user) => user && resolve(user)))
  const restarted = new FamilyPhone(device, phone.dao.conn, phone.family)
  await restarted.dao.open()
  return restarted
}

test.each(range(Number(process.env.SEEDS ?? 3)))(
  'three phones with random edits, deletions, times offline and kills end up with the same records (seed %i)',
  async (seed) => {
    const random = seeded(seed)
    const phones = await startFamily(seed)
    const diaper: TrackForm = { trackTypeKey: 'DIAPER', beginDt: new Date(2026, 1, 1), diaperTypePee: true }
    for (const step of range(120)) {
      const i = random(3)
      const phone = phones[i] as FamilyPhone
      const key = `t${random(6)}`
      const what = random(20)
      if (what < 2) phone.device.database.goOffline()
      else if (what < 4) phone.device.database.goOnline()
      else if (what < 6) await phone.track(key).delete()
      else if (what === 6) phones[i] = await killAndRestart(phone)
      else await phone.save(key, { ...diaper, note: `${step}` })
      if (random(4) === 0) await wait(random(20))
    }
    for (const phone of phones) phone.device.database.goOnline()
    const [observer] = phones as [FamilyPhone]
    await vi.waitFor(
      async () => {
        const answer = await callAction(observer.device, '/family/trackz/sync2', { familyKey: observer.dao.familyKey })
        const { trackz } = answer as { trackz: Record<string, { deleteDt?: number }> }
        const onServer = Object.fromEntries(Object.entries(trackz).filter(([, record]) => !record.deleteDt))
        for (const phone of phones) expect(await phone.recordz()).toEqual(onServer)
      },
      { timeout: 8000, interval: 200 },
    )
    for (const phone of phones) await phone.dao.close()
  },
  40_000,
)
