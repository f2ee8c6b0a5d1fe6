/** The app at one address and its back end at another, and what the page may and may not do there. */

import { execFileSync } from 'node:child_process'
import { rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { build } from 'esbuild'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startTestServer, type TestServer } from '../server/testing/kit'
import { openApp } from './browser'
import { notes, record } from './diaper'
import { seedFamily } from './seed'

/**
 * The app is built with the address of a separate back end in it and then served by another
 * server, so its calls for data go from one origin to another. The first test sends records that
 * way, the second tries out what the page may load and run, and the third puts the app into a
 * frame of another site. The build goes to a folder named after the process, so runs side by side
 * don't overwrite each other, and it is deleted at the end.
 */
const appDir = join('node_modules', '.cache', `origins-${process.pid}`)
let backEnd: TestServer
let app: Awaited<ReturnType<typeof openApp>>

/**
 * Builds in a Node process of its own, which gets the address through its environment and the
 * folder as its argument. The call blocks until the build is done and throws when it fails.
 */
const buildFor = (url: string) =>
  execFileSync(
    process.execPath,
    ['-e', `import('./scripts/tool.mjs').then((tool) => tool.buildApp(process.argv[1]))`, appDir],
    {
      env: { ...process.env, VITE_SERVER_URL: url },
    },
  )

beforeAll(async () => {
  backEnd = await startTestServer()
  // only the setting differs between the two
  buildFor('http://localhost:1')
  // Goes into the same folder as the build before it. If anything of that one were reused, the app
  // would still call port 1 and nobody could log in.
  buildFor(backEnd.server.url)
  // Puts the capture module beside the app, so that the page can import it from its own origin as
  // /capture.js.
  await build({ entryPoints: ['src/platform/ui/capture.ts'], bundle: true, format: 'esm', outdir: appDir })
  // The folder to serve is read from APP_DIR when a browser is opened, so it has to be set before
  // that.
  vi.stubEnv('APP_DIR', appDir)
  app = await openApp()
})
afterAll(async () => {
  // Set-up may have failed halfway, so either of the two may not exist.
  await app?.close()
  await backEnd?.stop()
  rmSync(appDir, { recursive: true, force: true })
})

test('two caregivers share their records through a back end on another origin', async () => {
  const caregiver = { name: 'Ben', email: 'ben@home.test' }
  // The family is known to the separate back end only, not to the server that delivers the app.
  await seedFamily({ url: backEnd.server.url, email: 'anna@home.test', days: 0, caregiver })
  const [anna, ben] = [await app.newPhone(), await app.newPhone()]
  await anna.logIn('anna@home.test')
  await ben.logIn('ben@home.test')
  await record(anna, 'note a')
  await expect.poll(() => notes(ben)).toEqual(['note a'])
  expect(app.complaints.filter((text) => /Content Security Policy|CORS/.test(text))).toEqual([])
})

test('the page shows and calls what lies elsewhere, draws itself, and runs no foreign code', async () => {
  // Requests that a service worker makes would pass by the route below.
  const { page } = await app.newPhone({ serviceWorkers: 'block' })
  await page.route('https://elsewhere.test/**', (route) =>
    route.fulfill({ path: 'public/icon-192.png', headers: { 'Access-Control-Allow-Origin': '*' } }),
  )
  // as text, since the test runner would rewrite the import
  const refused = await page.evaluate(`(async () => {
    const refused = []
    addEventListener('securitypolicyviolation', (event) => refused.push(event.effectiveDirective + ' ' + event.blockedURI))
    const load = (tag, src) => new Promise((done) => {
      document.body.append(Object.assign(document.createElement(tag), { src, onload: done, onerror: done }))
    }).then((event) => event.target.remove())
    await load('img', 'https://elsewhere.test/a.png')
    await load('video', 'https://elsewhere.test/a.mp4')
    await load('iframe', 'https://elsewhere.test/player')
    await fetch('https://elsewhere.test/cart', { method: 'POST' })
    const picture = await (await import('/capture.js')).captureView(document.body)
    await load('img', picture)
    await createImageBitmap(await (await fetch(picture)).blob())
    document.body.append(Object.assign(document.createElement('script'), { text: 'document.title = "taken"' }))
    await load('script', 'https://elsewhere.test/a.js')
    while (refused.length < 2 && document.title !== 'taken') await new Promise(requestAnimationFrame)
    return refused
  })()`)
  // The list is exact: picture, video, frame, request and captured view were not refused. Each of
  // them got the same PNG, but a load that fails counts as done too, so only refusals by the
  // policy matter here.
  expect(refused).toEqual(['script-src-elem inline', 'script-src-elem https://elsewhere.test/a.js'])
})

test('no other site can show the app in a frame', async () => {
  // Another port makes another origin, even on the same host.
  const site = createServer((_, response) =>
    response.setHeader('Content-Type', 'text/html').end(`<iframe src="${app.address}"></iframe>`),
  )
  await new Promise<void>((resolve) => site.listen(0, resolve))
  const { page } = await app.newPhone({ serviceWorkers: 'block' })
  await page.goto(`http://localhost:${(site.address() as AddressInfo).port}`).finally(() => site.close())
  expect(page.frames().map((frame) => frame.url())).not.toContain(app.address)
  // The page and its frame: the frame was really there, and only its content was kept out.
  expect(page.frames()).toHaveLength(2)
})
