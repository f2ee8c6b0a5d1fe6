import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { serviceWorker } from '../../../../scripts/serviceWorkerPlugin'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const TYPES: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.wasm': 'application/wasm', '.css': 'text/css' }

/** Builds the test page, serves it and opens a browser whose data lie in a folder of their own, as a person's do. */
export async function openBrowser() {
  const folder = await mkdtemp(join(tmpdir(), 'kuvi-phone-'))
  const files = join(folder, 'app')
  await build({
    configFile: false,
    logLevel: 'error',
    root: here('.'),
    publicDir: false,
    plugins: [react(), serviceWorker({ entry: here('../serviceWorker.ts') })],
    resolve: { alias: { '~': here('../../..') } },
    build: { outDir: files, emptyOutDir: true, target: 'es2022', minify: false },
    worker: { format: 'es' },
  })
  const server = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname
    const content = await readFile(join(files, path === '/' ? 'index.html' : path)).catch(() => undefined)
    response.writeHead(content ? 200 : 404, { 'content-type': TYPES[extname(path) || '.html'] ?? 'text/plain' }).end(content)
  })
  await new Promise<void>((resolve) => server.listen(Number(process.env.PHONE_PORT ?? 0), '127.0.0.1', resolve))
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), {
    executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
    args: ['--no-sandbox'],
    viewport: { width: 390, height: 844 },
  })
  const address = `http://localhost:${(server.address() as AddressInfo).port}/`
  return {
    context,
    address,
    open: (query = '') => openPage(context, address + query),
    async close() {
      await context.close()
      server.closeAllConnections()
      server.close()
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

async function openPage(context: BrowserContext, address: string): Promise<Page> {
  const page = await context.newPage()
  await page.goto(address)
  return page
}

export const isReady = (page: Page) => page.waitForSelector('body[data-ready]', { state: 'attached', timeout: 10_000 })
