import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { type BrowserContextOptions, chromium } from 'playwright-core'
import { build, preview } from 'vite'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Builds the navigation without the features' screens, serves it and opens a browser. */
export async function openRouter() {
  const outDir = await mkdtemp(join(tmpdir(), 'kuvi-router-'))
  await build({
    configFile: false,
    logLevel: 'error',
    mode: 'development',
    root: here('.'),
    publicDir: false,
    plugins: [react()],
    resolve: {
      alias: [
        { find: /^~\/(account|activity|dynamic|history|onboard|pregnancy|reminder|trend)\/routes$/, replacement: here('./routes.tsx') },
        { find: '~/onboard/postAuth/OnboardingRouter', replacement: here('./routes.tsx') },
        { find: /^\.\/parts$/, replacement: here('./parts.ts') },
        { find: '~', replacement: here('../..') },
        { find: /.*\/fabric\/NativeSvg\w*Module$/, replacement: here('../../../scripts/emptyModule.ts') },
      ],
      extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'],
    },
    define: { __DEV__: 'true', global: 'globalThis', 'process.env.NODE_ENV': '"development"', __BUILD_VARIANT__: '"debug"' },
    build: { outDir, emptyOutDir: true, target: 'es2022', minify: false, chunkSizeWarningLimit: 10_000 },
  })
  const server = await preview({
    configFile: false,
    logLevel: 'error',
    root: here('.'),
    build: { outDir },
    preview: { port: Number(process.env.ROUTER_PORT ?? 0) },
  })
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM || '/usr/bin/chromium', args: ['--no-sandbox'] })
  const complaints: string[] = []
  return {
    /** Errors and warnings of all pages. */
    complaints,
    async open(query = '', options: BrowserContextOptions = {}) {
      const context = await browser.newContext({ viewport: { width: 390, height: 844 }, ...options })
      const page = await context.newPage()
      page.on('pageerror', (error) => complaints.push(String(error.stack)))
      page.on('console', (message) => ['error', 'warning'].includes(message.type()) && complaints.push(message.text()))
      await page.goto((server.resolvedUrls?.local[0] ?? '') + query)
      return page
    },
    async close() {
      await browser.close()
      await server.close()
      await rm(outDir, { recursive: true, force: true })
    },
  }
}
