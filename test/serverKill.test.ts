/** The server's process, as `npm start` runs it, is killed while two caregivers record. */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { type Browser, chromium } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Phone } from './browser'
import { notes, record } from './diaper'
import { launchOptions } from './launch'
import { seedFamily } from './seed'

const dataDir = mkdtempSync(join(tmpdir(), 'kuvi-kill-'))
let server: ChildProcess
let browser: Browser
let url = ''

async function start(port: string) {
  server = spawn(process.execPath, [process.env.SERVER_FILE ?? ''], {
    env: { ...process.env, PORT: port, DATA_DIR: dataDir, APP_DIR: process.env.APP_DIR ?? 'dist' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const [line] = (await once(createInterface(server.stdout as NodeJS.ReadableStream), 'line')) as [string]
  url = /http:\S+/.exec(line)?.[0] ?? ''
}
async function kill() {
  const ended = once(server, 'exit')
  server.kill('SIGKILL')
  await ended
}

beforeAll(async () => {
  await start('0')
  browser = await chromium.launch(launchOptions)
})
afterAll(async () => {
  await browser?.close()
  await kill()
  rmSync(dataDir, { recursive: true, force: true })
})

test('nothing that two caregivers record meanwhile is lost or doubled, and nobody has to do anything', async () => {
  await seedFamily({ url, email: 'anna@home.test', days: 0, caregiver: { name: 'Ben', email: 'ben@home.test' } })
  const join = async (email: string) => {
    const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
    page.setDefaultTimeout(60_000)
    await page.goto(url)
    const phone = new Phone(page)
    await phone.logIn(email)
    await phone.see('Mia')
    return phone
  }
  const phones = [await join('anna@home.test'), await join('ben@home.test')]
  const saved: string[] = []
  let isOver = false
  const writing = phones.map(async (phone, who) => {
    for (let i = 0; !isOver; i++) {
      const note = `note ${who}x${i}`
      await record(phone, note)
      saved.push(note)
    }
  })
  const port = new URL(url).port
  for (let round = 0; round < 3; round++) {
    const before = saved.length
    await expect.poll(() => saved.length, { timeout: 30_000 }).toBeGreaterThan(before + 2)
    await kill()
    await start(port)
  }
  const backMs = Date.now()
  isOver = true
  await Promise.all(writing)
  for (const phone of phones) await expect.poll(() => notes(phone), { timeout: 30_000 }).toEqual(saved.sort())
  console.log('saved', saved.length, 'equal after', Date.now() - backMs)
  expect(phones.flatMap(({ errors }) => errors)).toEqual([])
})
