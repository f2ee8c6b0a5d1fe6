/*
 * Lets three phones work on the same records against a test back end and checks that they end up
 * with what the server holds. Steps are drawn from a seeded generator, so a seed repeats the
 * choices, though not the timing of messages. `startFamily` sets the phones up, `killAndRestart`
 * replaces one halfway, and `agree` waits until all have caught up. The back end is shared by the
 * tests, which is why they number their families from 0, 100 and 200: names stay apart while SEEDS
 * is at most 100.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import type { Track, TrackForm } from '~/commons/types'
import { startBackEnd } from '~/platform/firebase/testKit'
import { wait } from '~/util/async'
import { setClock } from '~/util/clock'
import { HOUR, SECOND } from '~/util/date'
import { Decimal } from '~/util/decimal'
import { range } from '~/util/list'
import { random as seeded } from '../../server/testing/random'
import { resendUnsent } from './familyModel/trackModel'
import { type BackEnd, callAction, createFamily, FamilyPhone, openDatabase } from './testKit'

let backEnd: BackEnd
beforeAll(async () => {
  backEnd = await startBackEnd()
})
afterAll(() => backEnd.end())

/**
 * The first device owns the family and the others join it. An invitation has to exist before its
 * device can join, so these calls run one after the other.
 */
async function startFamily(seed: number): Promise<FamilyPhone[]> {
  const names = ['ann', 'bob', 'cy'].map((name) => `${name}${seed}`)
  const devices = await Promise.all(names.map((name) => backEnd.join(name)))
  const [owner, ...others] = devices as [(typeof devices)[0], ...typeof devices]
  const family = await createFamily(owner, `family${seed}`)
  for (const [i, device] of others.entries()) {
    // `others` starts at the second device, so its index 0 belongs to `names[1]`.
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
  // Cut off first, so that nothing unsent slips out to the server during the closing.
  phone.device.database.goOffline()
  // Copied before the closing, so that whatever closing changes in the device's store doesn't
  // reach the next start.
  const kept = new Map(phone.device.kept)
  await phone.dao.close()
  await phone.device.close()
  const device = backEnd.device(kept)
  // The first call may come without a user; only a restored sign-in lets the restart go on.
  await new Promise((resolve) => device.auth.onAuthStateChanged((user) => user && resolve(user)))
  // The new phone takes over the old connection to the local records, which outlive the process.
  // The caller must put it in place of the old phone, whose device is closed.
  const restarted = new FamilyPhone(device, phone.dao.conn, phone.family)
  await restarted.dao.open()
  // Writes that the old database client still had queued in memory are gone, so they are sent
  // again from what the phone has stored.
  await resendUnsent(device.database, restarted.dao)
  return restarted
}

/**
 * The client itself keeps this path: it tells whether this device is connected, not what the
 * server stores.
 */
const isConnected = async ({ device }: FamilyPhone) =>
  (await device.database.ref('.info/connected').once('value')).val() === true

/** Waits until every phone holds what the server holds. */
const agree = (phones: FamilyPhone[]) =>
  vi.waitFor(
    async () => {
      const [observer] = phones as [FamilyPhone]
      const answer = await callAction(observer.device, '/family/trackz/sync2', { familyKey: observer.dao.familyKey })
      const { trackz } = answer as { trackz: Record<string, { deleteDt?: number }> }
      // The server's answer also has deleted records, marked by `deleteDt`, which phones are not
      // to show.
      const onServer = Object.fromEntries(Object.entries(trackz).filter(([, record]) => !record.deleteDt))
      // A mismatch throws, and `waitFor` then starts over with a fresh answer from the server.
      // Phones must be online by now, or this runs into the timeout.
      for (const phone of phones) expect(await phone.recordz()).toEqual(onServer)
    },
    { timeout: 20_000, interval: 200 },
  )

test.each(range(Number(process.env.SEEDS ?? 3)))(
  'what was saved or deleted since the copy comes back to a server that was put back to it (seed %i)',
  async (seed) => {
    const random = seeded(seed)
    // A function, so that each reading follows the back end's clock as `pass` moves it ahead.
    setClock(() => Date.now() + backEnd.aheadMs)
    onTestFinished(() => setClock())
    const phones = await startFamily(100 + seed)
    // The expected end: by key the last save, or undefined after a deletion, which `toEqual`
    // treats like a missing key.
    const latest: Record<string, { note: string; userKey: string } | undefined> = {}
    let restore: (() => Promise<void>) | undefined
    // Kept in step with the connections, so that the wait after each step skips phones that are
    // meant to be offline.
    const offline = new Set<number>()
    const goOnline = () => {
      for (const phone of phones) phone.device.database.goOnline()
      offline.clear()
    }
    const goOffline = (i: number) => {
      phones[i]?.device.database.goOffline()
      offline.add(i)
    }
    for (const step of range(80)) {
      const i = random(3)
      const phone = phones[i] as FamilyPhone
      const key = `t${random(20)}`
      // Of 14 values, 0 cuts the phone off, 1 reconnects all, 2 kills, 3 and 4 delete, and the
      // other nine save. Steps 30 and 65 do their own work instead.
      const what = random(14)
      if (step === 30) restore = await backEnd.copy()
      else if (step === 65) {
        // What steps 31 to 64 wrote is missing from the copy and can come back only from the
        // phones. So each must first have sent all it had and hold its own latest records.
        goOnline()
        // while older versions are on their way to a phone, it may show one in place of its own, until that comes back, too
        await vi.waitFor(async () => {
          for (const each of phones) {
            const { device, dao } = each
            expect((await device.database.ref(`streamz/${dao.path}/${dao.userKey}`).once('value')).val()).toBeNull()
            await dao.sync()
            const own = Object.entries(latest).filter(([, track]) => track?.userKey === dao.userKey)
            expect(await each.recordz()).toMatchObject(Object.fromEntries(own))
          }
        }, 20_000)
        // One phone is away while the server is put back and finds out only when it reconnects.
        goOffline(seed % 3)
        await restore?.()
      } else if (what === 0) goOffline(i)
      else if (what === 1) goOnline()
      else if (what === 2) {
        phones[i] = await killAndRestart(phone)
        // The restarted device begins online, even if the killed one was offline.
        offline.delete(i)
      } else {
        if (what < 5) await phone.track(key).delete()
        else await phone.save(key, { trackTypeKey: 'DIAPER', beginDt: new Date(2026, 1, 1), note: `${step}` })
        latest[key] = what < 5 ? undefined : { note: `${step}`, userKey: phone.dao.userKey }
      }
      // phones agree on the order of changes a second apart, unless that second passes while one of them learns the server's time
      await vi.waitFor(async () => {
        for (const [i, each] of phones.entries()) expect(offline.has(i) || (await isConnected(each))).toBe(true)
      }, 20_000)
      // Gives the next step a later time, so that the last change to a key is also the newest and
      // `latest` can name the winner.
      backEnd.pass(SECOND)
      // Short and uneven, so that messages of one step may still be under way in the next.
      await wait(random(30))
    }
    goOnline()
    await agree(phones)
    const recordz = await (phones[0] as FamilyPhone).recordz()
    const kept = Object.entries(recordz).map(([key, { note, userKey }]) => [key, { note, userKey }])
    expect(Object.fromEntries(kept)).toEqual(latest)
    for (const phone of phones) await phone.dao.close()
  },
  90_000,
)

test.each(range(Number(process.env.SEEDS ?? 3)))(
  'three phones with random edits, deletions, times offline, clock jumps and kills end up with the same records (seed %i)',
  async (seed) => {
    const random = seeded(seed)
    const phones = await startFamily(seed)
    const diaper: TrackForm = { trackTypeKey: 'DIAPER', beginDt: new Date(2026, 1, 1), diaperTypePee: true }
    // How far each phone's clock is off, in milliseconds: half an hour behind, right, or half an
    // hour ahead.
    const wrongBy = [0, 0, 0]
    for (const step of range(120)) {
      const i = random(3)
      const phone = phones[i] as FamilyPhone
      const key = `t${random(6)}`
      const what = random(22)
      // The clock is shared by the whole process, so it is set to this phone's error for its step
      // and put right afterwards.
      setClock(() => Date.now() + (wrongBy[i] ?? 0))
      if (what < 2) phone.device.database.goOffline()
      else if (what < 4) phone.device.database.goOnline()
      else if (what < 6) await phone.track(key).delete()
      else if (what === 6) phones[i] = await killAndRestart(phone)
      else if (what < 9) wrongBy[i] = ((random(3) - 1) * HOUR) / 2
      else await phone.save(key, { ...diaper, note: `${step}` })
      setClock()
      if (random(4) === 0) await wait(random(20))
    }
    for (const phone of phones) phone.device.database.goOnline()
    // With wrong clocks the last step need not win, so this asks for agreement and not for a
    // certain version.
    await agree(phones)
    // changes that were made long ago lose on phones that have the winner already, and no sync would bring that again
    for (const [i, phone] of phones.entries()) await phone.save(`t${i}`, diaper)
    await agree(phones)
    // Each phone changes a record that another has just saved, phone 2 for instance `t0`, with a
    // time 24 hours back.
    for (const [i, phone] of phones.entries())
      await phone
        .track(`t${(i + 1) % 3}`)
        .update({ ...diaper, note: 'stale' }, { updateDt: new Date(Date.now() - 24 * HOUR) })
    await agree(phones)
    for (const phone of phones) await phone.dao.close()
  },
  90_000,
)

test.each(range(Number(process.env.SEEDS ?? 3)))(
  'three phones that change single fields of the same records, also offline and killed, lose none that only one has changed (seed %i)',
  async (seed) => {
    const random = seeded(seed)
    const phones = await startFamily(200 + seed)
    const beginDt = new Date(2026, 1, 1)
    const owner = phones[0] as FamilyPhone
    for (const i of range(8))
      await owner.save(`t${i}`, { trackTypeKey: 'MEDICAL.MEDICINE', beginDt, medicinez: { Zinc: {} } })
    // Every phone needs the eight records before the steps begin, since each change starts from
    // the phone's own copy.
    await agree(phones)
    /** By record and field, what was last made of it, while only one phone has changed it. */
    const last = new Map<string, { i: number; step: number } | null>()
    for (const step of range(150)) {
      const i = random(3)
      const phone = phones[i] as FamilyPhone
      const what = random(20)
      if (what < 2) phone.device.database.goOffline()
      else if (what < 4) phone.device.database.goOnline()
      else if (what === 4) phones[i] = await killAndRestart(phone)
      else {
        const [key, name] = [`t${random(8)}`, FIELDZ[random(FIELDZ.length)] as string]
        // The copy is passed along as `from`, so that the update can be told apart from fields
        // that this phone merely had in an older state.
        const from = (await phone.track(key).get()) as Track
        await phone.track(key).update(withField(from, name, step), { from })
        const field = `${key} ${name}`
        const known = last.get(field)
        // If phone 0 writes at steps 5 and 9, step 9 is kept. Once phone 1 writes too the entry is
        // null, and it stays null, because null matches no phone.
        last.set(field, known === undefined || known?.i === i ? { i, step } : null)
      }
      if (random(4) === 0) await wait(random(20))
    }
    for (const phone of phones) phone.device.database.goOnline()
    await agree(phones)
    // Fields changed by several phones are left out, as either value may win. One phone is enough
    // to read from, since `agree` has shown that all hold the same.
    const ofOne = [...last].flatMap(([field, write]) => (write ? [{ field, kept: write.step }] : []))
    const kept = ofOne.map(async ({ field }) => {
      const [key, name] = field.split(' ') as [string, string]
      return { field, kept: fieldOf((await (phones[0] as FamilyPhone).track(key).get()) as Track, name) }
    })
    expect(await Promise.all(kept)).toEqual(ofOne)
    for (const phone of phones) await phone.dao.close()
  },
  90_000,
)

/** The first three are fields of the record, the others medicines. */
const FIELDZ = ['note', 'beginDt', 'temperature', 'Advil', 'Tylenol', 'constructor']

function withField(track: Track, name: string, value: number): Track {
  if (name === 'note') return { ...track, note: `${value}` }
  if (name === 'beginDt') return { ...track, beginDt: new Date(value * HOUR) }
  // The unit follows from the figure, C for odd and F for even, so that the two can be checked as
  // a pair.
  if (name === 'temperature')
    return { ...track, temperature: Decimal(value), temperatureUnitKey: value % 2 ? 'C' : 'F' }
  // Keeps the other medicines, and the computed key makes even 'constructor' a property of the
  // record's own.
  return { ...track, medicinez: { ...track.medicinez, [name]: { dose: Decimal(value), doseUnitKey: 'ML' } } }
}

/**
 * Reverses `withField` and gives the step that wrote the value. A medicine without a dose gives
 * NaN, which equals no step.
 */
function fieldOf(track: Track, name: string): number {
  if (name === 'note') return Number(track.note)
  if (name === 'beginDt') return track.beginDt.getTime() / HOUR
  // A figure beside the unit of another step gives 0: 7 with F, for example, fails the comparison,
  // and `Number(false)` is 0.
  if (name === 'temperature')
    return Number(track.temperatureUnitKey === (Number(track.temperature) % 2 ? 'C' : 'F') && track.temperature)
  return Number(track.medicinez?.[name]?.dose)
}
