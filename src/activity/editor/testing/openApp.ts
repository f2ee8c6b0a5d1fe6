/*
 * Builds the app into a temporary folder, starts a back end that serves it and opens one Chromium
 * for each caregiver who joins. The phones share the server but not their storage, and the errors
 * of all their pages gather in one list. Call close at the end, since it also deletes the folder
 * with the data.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { startServer } from '../../../../server'
import type { Phone } from './page'

/**
 * Resolves against this module, so the build doesn't depend on the directory the tests are started
 * from.
 */
const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The whole app with its back end, and browsers that each are one caregiver's phone. */
export async function openApp() {
  const folder = await mkdtemp(join(tmpdir(), 'kuvi-editors-'))
  const appDir = join(folder, 'app')
  await build({
    configFile: here('../../../../vite.config.ts'),
    mode: 'development',
    logLevel: 'error',
    root: here('.'),
    publicDir: false,
    build: { outDir: appDir, emptyOutDir: true, minify: false },
  })
  // Without EDITOR_PORT this passes 0, by convention a request for any free port; join therefore
  // reads the port from the server.
  const server = await startServer({ port: Number(process.env.EDITOR_PORT ?? 0), dataDir: join(folder, 'data'), appDir })
  const closing: (() => Promise<unknown>)[] = []
  const complaints: string[] = []
  return {
    url: server.url,
    complaints,
    async join(name: string, options: BrowserContextOptions = {}) {
      // The name is also the profile folder, so two phones open at once need different names.
      const context = await chromium.launchPersistentContext(join(folder, name), {
        executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
        args: ['--no-sandbox'],
        permissions: ['notifications'],
        viewport: { width: 390, height: 844 },
        ...options,
      })
      closing.push(() => context.close())
      const page = context.pages()[0] ?? (await context.newPage())
      page.setDefaultTimeout(10_000)
      page.on('pageerror', (error) => complaints.push(`${name}: ${error.stack}`))
      page.on('console', (message) => message.type() === 'error' && complaints.push(`${name}: ${message.text()}`))
      await page.goto(`http://localhost:${server.port}/`)
      // The page sets this mark last, after window.phone exists, so phoneOf works as soon as join
      // returns.
      await page.waitForSelector('body[data-ready]')
      return page
    },
    async close() {
      // Browsers close before the server they talk to, and the folder goes last because both keep
      // files in it.
      for (const close of closing) await close()
      await server.close()
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** Calls one of the page's own functions. */
export const phoneOf = (page: Page) => ({
  // Arguments and result cross into the browser by serialization, so functions can't be passed.
  call: <K extends keyof Phone>(name: K, ...args: Parameters<Phone[K]>): Promise<unknown> =>
    page.evaluate(([fn, given]) => (window as unknown as { phone: Record<string, (...all: unknown[]) => unknown> }).phone[fn]?.(...given), [
      name as string,
      args as unknown[],
    ] as const),
})
