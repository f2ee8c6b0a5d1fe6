import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Device } from './testing/device'
import { connectPhone, createFamily, type Phone, until } from './testing/kit'
import { type ServerProcess, startServerProcess } from './testing/serverProcess'

const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-kill-'))
let server: ServerProcess | undefined
const phones: Phone[] = []
afterAll(async () => {
  for (const phone of phones) await phone.stop()
  await server?.stop()
  rmSync(dataDir, { recursive: true, force: true })
})

async function start(port: number): Promise<number> {
  server = await startServerProcess({ PORT: String(port), DATA_DIR: dataDir })
  return server.port
}

test('no confirmed save is lost or doubled when the server is killed under writes', { timeout: 90_000 }, async () => {
  const port = await start(0)
  const first = connectPhone(port)
  await first.auth.createUserWithEmailAndPassword('anna@example.org', 'secret1')
  const second = connectPhone(port)
  await second.auth.signInWithEmailAndPassword('anna@example.org', 'secret1')
  phones.push(first, second)
  await createFamily(first, 'F')
  const devices = phones.map((phone) => new Device(phone, 'F'))
  for (const device of devices) device.open()
  const [writer, reader] = devices as [Device, Device]

  let count = 0
  const saves: Promise<void>[] = []
  for (let round = 0; round < 4; round++) {
    const timer = setInterval(() => saves.push(writer.save(`t${count++}`, { updateDt: Date.now() })), 5)
    try {
      const before = writer.confirmed.length
      await until(() => writer.confirmed.length > before + 40)
      await server?.stop()
    } finally {
      clearInterval(timer)
    }
    await start(port)
    // the official client waits longer after every loss; a phone that is picked up tries at once
    for (const { database } of phones) {
      database.goOffline()
      database.goOnline()
    }
  }
  await Promise.all(saves)
  expect(writer.confirmed.length).toBe(count)
  await until(() => reader.rows.size === count && reader.state() === writer.state())
  const fresh = new Device(first, 'F')
  await fresh.sync()
  expect(fresh.rows.size).toBe(count)
})
