/*
 * Two phones talk to a real back end through a local TCP relay that holds back each chunk of data.
 * Six records with a photo are prepared side by side, then raced one after the other: Anna
 * replaces or removes the photo while Ben adds a note. In the end both phones must list the same
 * records, and each photo still shown must lie on both disks and be hosted.
 */
import { mkdtempSync } from 'node:fs'
import { type AddressInfo, createServer, connect as dial, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { wait } from '~/util/async'
import { isObject } from '~/util/value'
import { openCouple } from './testKit'

const ROUND_TRIP_MS = 150

const line = createServer()
afterAll(() => line.close())

/** A line on which everything takes its time. */
async function slowLine(url: string): Promise<string> {
  const carry = (from: Socket, to: Socket) => {
    // Equal delays keep the order, so a close can't overtake data that came before it.
    const later = (step: () => unknown) => setTimeout(step, ROUND_TRIP_MS / 2)
    from.on('data', (data) => later(() => to.writable && to.write(data)))
    from.on('close', () => later(() => to.destroy()))
    // A socket error without a listener would be thrown; the close that follows it ends the other
    // side.
    from.on('error', () => undefined)
  }
  line.on('connection', (phone) => {
    const server = dial(Number(new URL(url).port), 'localhost')
    carry(phone, server)
    carry(server, phone)
  })
  await new Promise<void>((done) => line.listen(0, done))
  return `http://localhost:${(line.address() as AddressInfo).port}`
}

test('when two caregivers change an entry at the same time, both have the photo that it ends up with', async () => {
  const { anna, ben, end } = await openCouple(mkdtempSync(join(tmpdir(), 'kuvi-race-')), slowLine)
  // `scheme:family1/x` is hosted as `photo/family1/x`.
  const isHosted = (uri: string) => anna.device.storage.has(`photo/${uri.split(':')[1]}`)
  const upload = async () => {
    const uri = await anna.pick()
    anna.photos.beginUpload(uri)
    await vi.waitFor(async () => expect(await isHosted(uri)).toBe(true))
    return uri
  }
  const tries = await Promise.all(
    [20, 40, 60, 80, 100, 120].map(async (benLaterMs, i) => {
      const trackKey = `t${i}`
      const uri = await upload()
      await anna.save(trackKey, { photo: { uri } })
      await vi.waitFor(() => expect(ben.file(uri)).toBeDefined())
      // Odd tries swap in a second photo, already hosted; even ones remove the photo.
      return { benLaterMs, trackKey, other: i % 2 ? { uri: await upload() } : undefined }
    }),
  )
  for (const { benLaterMs, other, trackKey } of tries) {
    // phones that are still busy with the last one are too slow to lose anything
    await wait(1200)
    // Anna's change needs at least 75 ms to the back end and 75 ms on to Ben, so even at 120 ms he
    // saves without knowing of it.
    await Promise.all([
      anna.save(trackKey, { photo: other }),
      wait(benLaterMs).then(() => ben.save(trackKey, { note: 'too' })),
    ])
  }
  // a photo that was gone for a moment is asked for again after half a minute
  await vi.waitFor(async () => {
    const [annas, bens] = [await anna.records.recordz(), await ben.records.recordz()]
    expect(annas).toEqual(bens)
    const uriz = Object.values(annas).flatMap(({ photo }) => (isObject(photo) ? [String(photo.uri)] : []))
    // A missing copy leaves undefined or false in its place, so a failure shows who lacks the
    // photo.
    const places = uriz.map(async (uri) => [anna.file(uri) && 'Anna', ben.file(uri) && 'Ben', await isHosted(uri)])
    expect(await Promise.all(places)).toEqual(uriz.map(() => ['Anna', 'Ben', true]))
  }, 60_000)
  await end()
}, 120_000)
