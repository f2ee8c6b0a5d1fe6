/** A browser as a person has it: what it keeps outlives it, and the system may end it at any moment. */
import { type ChildProcess, spawn } from 'node:child_process'
import {
  closeSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { type BrowserContext, chromium } from 'playwright-core'
import { Phone } from './browser'
import { launchOptions } from './launch'

export class Device {
  private readonly folder = mkdtempSync(join(tmpdir(), 'kuvi-device-'))
  private process: ChildProcess | undefined
  context!: BrowserContext

  constructor(
    readonly url: string,
    { refusesStorage = false } = {},
  ) {
    if (!refusesStorage) return
    // what the browser's settings call blocking all cookies
    const preferences = { profile: { default_content_setting_values: { cookies: 2 } } }
    mkdirSync(join(this.folder, 'Default'))
    writeFileSync(join(this.folder, 'Default', 'Preferences'), JSON.stringify(preferences))
  }

  /** Opens the browser with all that it kept. */
  async start({ offline = false } = {}): Promise<Phone> {
    const options = [
      '--headless=new',
      ...launchOptions.args,
      '--no-first-run',
      '--disable-gpu',
      '--disable-dev-shm-usage',
      '--disable-extensions',
      '--disable-background-networking',
      '--remote-debugging-port=0',
      `--user-data-dir=${this.folder}`,
    ]
    // a group of its own, so that all its processes end at once
    const child = spawn(launchOptions.executablePath, options, {
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe'],
    })
    this.process = child
    const address = await new Promise<string>((resolve, reject) => {
      const lines = createInterface(child.stderr)
      lines.on('line', (line) => line.startsWith('DevTools listening on ') && resolve(line.slice(22)))
      lines.once('close', () => reject(new Error('the browser did not start')))
    })
    const browser = await chromium.connectOverCDP(address)
    this.context = browser.contexts()[0] as BrowserContext
    await this.context.setOffline(offline)
    return this.open()
  }

  /** Another tab. */
  async open(path = ''): Promise<Phone> {
    const page = await this.context.newPage()
    await page.setViewportSize({ width: 390, height: 844 })
    page.setDefaultTimeout(60_000)
    await page.goto(this.url + path)
    return new Phone(page)
  }

  /** Nothing gets the time to save anything. */
  async kill(): Promise<void> {
    const { process: child } = this
    this.process = undefined
    if (!child?.pid) return
    const ended = new Promise((resolve) => child.once('exit', resolve))
    process.kill(-child.pid, 'SIGKILL')
    await ended
  }

  /** What a failing disk does to the records, while the browser is closed: the beginnings of the database and of its log are gone. */
  damageDatabase(): void {
    const files = join(this.folder, 'Default', 'File System')
    for (const { name, parentPath } of readdirSync(files, { recursive: true, withFileTypes: true }).filter((file) =>
      file.isFile(),
    )) {
      const file = openSync(join(parentPath, name), 'r+')
      const head = Buffer.alloc(12)
      readSync(file, head, 0, head.length, 0)
      // the names that SQLite gave them stand before their contents
      if (/^\/kuvi(-wal)?\0/.test(head.toString())) writeSync(file, Buffer.alloc(100, 7), 0, 100, 4096)
      closeSync(file)
    }
  }

  async remove(): Promise<void> {
    await this.kill()
    rmSync(this.folder, { recursive: true, force: true, maxRetries: 5 })
  }
}
