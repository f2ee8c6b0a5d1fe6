/** What every browser test begins with: a back end of its own, and phones that reach it. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { type ServerOptions, startServer } from '../server'
import { type Mailbox, startPushService } from '../server/testing/pushService'
import { launchOptions } from './launch'
import type { PageName } from './pages/main'
import { subscribeAt } from './subscription'

const phone = { viewport: { width: 390, height: 844 } }

/** With the built app, or with a part of it by itself (see `test/pages`). */
export async function openBrowser(part?: PageName, options: Pick<ServerOptions, 'now' | 'pagesDir' | 'smtpUrl'> = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'kuvi-browser-'))
  const dataDir = join(folder, 'data')
  const appDir = (part ? process.env.TEST_PAGES_DIR : process.env.APP_DIR) ?? 'dist'
  const pushService = await startPushService()
  const mailboxes = new Map<BrowserContext, Mailbox>()
  const webPush = { allowedOrigin: pushService.origin }
  const start = (port: number) => startServer({ port, dataDir, appDir, webPush, ...options })
  let server = await start(0)
  let browser: Promise<Browser> | undefined
  const kept: BrowserContext[] = []
  const address = `http://${part ? `${part}.` : ''}localhost:${server.port}/`
  const complaints: string[] = []

  const complain = (text: string) => {
    complaints.push(text)
    // only a failing test shows it
    console.log(text)
  }
  const listen = (page: Page) => {
    // long, since a machine may be busy; whoever waits for nothing hears of it soon enough
    page.setDefaultTimeout(60_000)
    page.on('pageerror', (error) => complain(String(error.stack ?? error)))
    page.on('console', (message) => ['error', 'warning'].includes(message.type()) && complain(message.text()))
  }
  const prepare = async (context: BrowserContext) => {
    context.on('page', listen)
    const mailbox = pushService.subscribe()
    mailboxes.set(context, mailbox)
    await subscribeAt(context, mailbox.subscription)
  }
  return {
    get server() {
      return server
    },
    /** What the back end has pushed to that phone. */
    mailboxOf: (context: BrowserContext) => mailboxes.get(context) as Mailbox,
    dataDir,
    address,
    /** Errors and warnings of all pages. */
    complaints,
    /** What a deployment or a power cut looks like from outside; the address and the data stay. */
    async restartServer(meanwhile = () => {}) {
      await server.close()
      meanwhile()
      server = await start(server.port)
    },
    /** A phone with nothing on it. */
    async newPage(query = '', options: BrowserContextOptions = {}) {
      browser ??= chromium.launch(launchOptions)
      const context = await (await browser).newContext({ ...phone, ...options })
      await prepare(context)
      const page = await context.newPage()
      await page.goto(address + query)
      return page
    },
    /** A phone whose data lie on the disk, as a person's do, instead of in memory. */
    async newProfile() {
      const context = await chromium.launchPersistentContext(join(folder, `profile${kept.length}`), {
        ...launchOptions,
        ...phone,
      })
      await prepare(context)
      kept.push(context)
      return context
    },
    async close() {
      for (const context of kept) await context.close()
      await (await browser)?.close()
      await server.close()
      await pushService.close()
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
