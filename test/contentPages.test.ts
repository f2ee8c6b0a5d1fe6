// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the placeholders of documents look so
/** Documents of our own that use all that the interpreter knows, some that mean harm, and a storefront. */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { writeDocuments } from '../server/testing/documents'
import type { Layout, Section } from '../src/dynamic/document/types'
import { box, button, words } from '../src/dynamic/testing/sections'
import { openApp, type Phone } from './browser'
import { seedFamily } from './seed'

/**
 * A fresh directory that the server reads its documents from. Tests go on writing into it while
 * the server runs.
 */
const pagesDir = mkdtempSync(join(tmpdir(), 'kuvi-pages-'))
let app: Awaited<ReturnType<typeof openApp>>
let phone: Phone
/**
 * Collects the page's console over all tests in this file and is never emptied, so a check that a
 * text is absent covers everything logged so far.
 */
const logged: string[] = []

const go = (path: string, mode?: string) => ({ type: 'navigate', path, mode })
/**
 * Without a value the variable becomes `true`, which is what `when` compares with.
 */
const set = (key: string, value: unknown = true) => ({ type: 'setVar', key, value })
/**
 * The text is the variable's own name, so a test can read off the screen which variables are set.
 */
const when = (key: string) => words(key, { visibleWhen: { [key]: true } })
const gap = (height: number): Section => ({ type: 'view', props: { style: { height } } })
/**
 * Besides leading back, its text is the sign by which `goHome` tells that a page has gone. A page
 * that a test leaves in that way needs this button.
 */
const leave = button('Leave', { type: 'navigate', mode: 'back' })
const writePage = (path: string, layout: Layout) => writeDocuments(pagesDir, { [`pages/${path}.json`]: { layout } })

/**
 * Leaves a trace on `window` if any of the sections below gets it to run. The first test looks for
 * that trace.
 */
const attack = 'window.attacked=true'
/**
 * Each entry is malformed or tries another way to bring in script or foreign markup. They stand in
 * one card with `Still here` behind them, so that text also shows that a section which fails
 * doesn't take its neighbours along.
 */
const harmful = [
  { type: 'text' },
  words('throws', { props: { style: { transform: [null] } } }),
  words('a link', { props: { href: `javascript:${attack}`, onClick: attack, ref: 'a' } }),
  {
    type: 'image',
    props: {
      source: { svg: `<image href="x" onerror="${attack}"/>` },
      dangerouslySetInnerHTML: { __html: '<b id="attack"/>' },
    },
  },
  {
    type: 'svg',
    props: {
      width: 9,
      height: 9,
      uri: `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" id="attack" onload="${attack}"/>`,
    },
  },
  { type: 'iframe', props: { id: 'attack' } },
  button('Script', { type: 'link', url: `javascript:${attack}` }),
]

// The cards are written before the app starts and the family is seeded before the log-in, so the
// first home screen already has both.
beforeAll(async () => {
  // Most of these pages don't exist yet. The test that needs one writes it before it presses the
  // button, and `missing` is never written.
  const menu = ['looks', 'edits', 'long', 'film', 'cart', 'shop', 'missing', 'empty'].map((path) =>
    button(`Open ${path}`, go(path)),
  )
  const own = [
    button('Count', set('counted')),
    when('counted'),
    button('Sums', { type: 'navigate', route: '/activity/todaySummary' }),
  ]
  // Two of the files give their card the same id, `b`, though their paths differ. The button of
  // the copy names the path, so dismissing it must leave the other card standing.
  writeDocuments(pagesDir, {
    'pages/activity-card/a.json': { card: { id: 'a', placement: 0, sections: [box('menu', ...menu, ...own)] } },
    'pages/activity-card/b.json': { card: { id: 'b', placement: 1, sections: [...harmful, words('Still here')] } },
    // copied, and its name forgotten
    'pages/activity-card/b2.json': {
      card: { id: 'b', placement: 0, sections: [button('Close', { type: 'dismiss', path: 'activity-card/b2' })] },
    },
    'states.json': { loadingStates: { edits: { layout: { sections: [words('Stand-in'), leave] } } } },
  })
  app = await openApp({ pagesDir })
  await seedFamily({ url: app.server.url, email: 'anna@pages.test', days: 0 })
  phone = await app.newPhone()
  // Listens before the log-in, so that messages from the first screen are kept as well.
  phone.page.on('console', (message) => logged.push(message.text()))
  await phone.logIn('anna@pages.test')
})
afterAll(async () => {
  await app?.close()
  // Comes after the app has closed, so that the server no longer needs the directory.
  rmSync(pagesDir, { recursive: true })
})

/**
 * The match is exact because some texts are part of others, such as `seen` in `at seen`.
 */
const text = (words: string) => phone.page.getByText(words, { exact: true })
const gone = (words: string) => text(words).waitFor({ state: 'detached' })
/**
 * Gives a function and not the values, so that `expect.poll` can measure again until a change of
 * style has arrived. The computed values are strings, such as `'0.5'`.
 */
const opacities =
  (...all: string[]) =>
  () =>
    Promise.all(all.map((words) => text(words).evaluate((node) => getComputedStyle(node).opacity)))
async function goHome() {
  // Uses the browser's own history, not the button on the page, and so tests that way back as
  // well.
  await phone.page.goBack()
  await gone('Leave')
}

test('cards stand among the home screen’s own, keep their state, and can do it no harm', async () => {
  await phone.see('Still here', 'Edit Activities')
  // Listed in the order expected from top to bottom: a card with placement 0, the first section of
  // the home screen, a card with placement 1, and the second section.
  const tops = [
    text('Count'),
    phone.page.getByTestId(/^section_/).first(),
    text('Still here'),
    phone.page.getByTestId(/^section_/).nth(1),
  ]
  const ys = await Promise.all(tops.map(async (each) => (await each.boundingBox())?.y ?? Number.NaN))
  // `toSorted` makes a copy, so the measured order is compared with the sorted one and not with
  // itself.
  expect(ys).toEqual(ys.toSorted((a, b) => a - b))
  await phone.tap('Count')
  await phone.see('counted')

  await text('a link').click()
  await phone.tap('Script')
  // The message shows that the press on `Script` was dealt with. Checked any sooner, the absence
  // of a trace could just mean that nothing had happened yet.
  await expect.poll(() => logged.join()).toContain('Unsupported URL')
  expect(await text('throws').count()).toBe(0)
  // Covers elements that were brought in by id as well as attributes that were passed through to
  // the page.
  expect(await phone.page.locator('#attack, [onerror], [href^="javascript"]').count()).toBe(0)
  expect(await phone.page.evaluate(() => 'attacked' in window)).toBe(false)

  // Goes to one of the app's own screens and back. `counted` must still be there, so the card's
  // variables outlive the visit.
  await phone.tap('Sums')
  await phone.see('Last 24 Hours')
  await phone.page.goBack()
  await gone('Last 24 Hours')
  await phone.see('counted')
  await phone.tap('Close')
  await gone('Close')
  await phone.see('Still here')
})

test('sections of every kind follow their variables and style modes, into another page and a sheet', async () => {
  const dot = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><circle r="1"/></svg>')}`
  const dim = { altStyle: { opacity: 0.5 } }
  // `n` starts as the string `'1'`, while the conditions ask for the number 1. `one` therefore
  // stays hidden until `Band` sets the number.
  writePage('looks', {
    initialVars: { n: '1' },
    statusBar: { sections: [button('Band', set('n', 1))] },
    overlays: [{ style: { position: 'absolute', bottom: 0 }, sections: [leave] }],
    sections: [
      gap(60),
      {
        type: 'scroll',
        props: {
          horizontal: true,
          testID: 'row',
          children: [{ type: 'view', props: { style: { width: 900, height: 9 } } }],
        },
      },
      {
        type: 'image',
        props: { source: { uri: dot }, testID: 'image', style: { width: 20, height: 20, tintColor: 'red' } },
      },
      { type: 'svg', props: { uri: dot, width: 30, height: 30, testID: 'svg' } },
      words('one', { visibleWhen: { n: 1 } }),
      words('held', { id: 'twin', styleWhen: { n: 1 }, props: dim }),
      words('free', { id: 'twin', props: dim }),
      words('Press ', {
        props: { children: [words('toggle', { actions: [{ type: 'style', id: 'twin', mode: 'toggle' }] })] },
      }),
      button(
        'Count it',
        { type: 'tagClick', name: 'it' },
        { type: 'tagEvent', name: 'seen' },
        { type: 'callback', path: 'seen', params: { a: 1 } },
      ),
      button('Outside', { type: 'link', url: `${app.address}icon.svg` }),
      button('Popup', go('sheet', 'popup')),
      button('Swap', go('sheet', 'replace')),
    ],
  })
  // `kept` appears only if the sheet receives the number that `Band` has set, since the sheet
  // itself gives `n` no value.
  writePage('sheet', { sections: [words('In a sheet'), words('kept', { visibleWhen: { n: 1 } }), leave] })
  await phone.tap('Open looks')
  await phone.see('held')
  expect(await text('one').count()).toBe(0)
  expect(await phone.at('row').evaluate((node) => node.scrollWidth)).toBe(900)
  // The tint is done with an SVG filter, so the colour is looked for in its flood element. That
  // element is never visible, hence the wait for `attached`.
  await phone.at('image').locator('filter feFlood[flood-color="red"]').waitFor({ state: 'attached' })
  expect(await phone.at('svg').evaluate(({ clientWidth, clientHeight }) => [clientWidth, clientHeight])).toEqual([
    30, 30,
  ])

  // `held` and `free` share the id `twin`, so one action dims both.
  await phone.tap('toggle')
  await expect.poll(opacities('held', 'free')).toEqual(['0.5', '0.5'])
  await phone.tap('Band')
  // The second toggle takes the style away again, so `free` returns to 1. `held` stays at 0.5,
  // because its `styleWhen` has come true with `n` as the number 1.
  await phone.tap('toggle')
  await expect.poll(opacities('held', 'free', 'one')).toEqual(['0.5', '1', '1'])

  // The wait for the request is started together with the tap, so a quick answer isn't missed. The
  // pattern checks that the action's parameters end up in the address.
  await Promise.all([phone.page.waitForResponse(/path=callback%2Fseen&.*&a=1$/), phone.tap('Count it')])
  const [outside] = await Promise.all([phone.page.context().waitForEvent('page'), phone.tap('Outside')])
  await outside.waitForURL(/icon\.svg$/)
  await outside.close()

  await phone.tap('Popup')
  await phone.page.getByRole('dialog').getByText('In a sheet').waitFor()
  await phone.tap('Close')
  await gone('In a sheet')
  // This time the sheet takes the place of the page under it, so a single step back leads home.
  // Both pages carry a `Leave` button, and that none is left proves that `looks` was not returned
  // to.
  await phone.tap('Swap')
  await phone.see('In a sheet', 'kept')
  await phone.tap('Leave')
  await gone('Leave')
})

test('a page is modified with what the service sends, and a dismissed one gives way to its loading state', async () => {
  // The kind of placement doubles as the path of the content, so each inserted text names the
  // place where it should stand.
  const insert = (type: string) => ({ type: 'insert', path: type, placement: { type, id: 'middle' } })
  const places = ['before', 'after', 'firstChild', 'lastChild']
  // `edits` supplies the content for the replacement, which names no path of its own and so takes
  // that of the whole `modify` action.
  for (const name of [...places, 'edits'])
    writeDocuments(pagesDir, { [`content/${name}.json`]: { sections: [words(name)] } })
  const modifications = [...places.map(insert), { type: 'remove', ids: ['a'] }, { type: 'replace', id: 'b' }]
  const children = [words('a', { id: 'a' }), box('middle', words('b', { id: 'b' }))]
  writePage('edits', {
    sections: [
      { type: 'view', props: { testID: 'list', children } },
      button('Modify', { type: 'modify', path: 'edits', modifications }),
      button('Dismiss', { type: 'dismiss', path: 'edits' }),
    ],
  })
  await phone.tap('Open edits')
  await phone.tap('Modify')
  // `a` is removed, and `b` inside `middle` becomes `edits`. Around it stand `firstChild` and
  // `lastChild`, still inside the box, with `before` and `after` outside it.
  await expect.poll(() => phone.read('list')).toBe('before firstChild edits lastChild after')
  await phone.tap('Dismiss')
  // The text comes from `states.json`, where a loading state is kept under this page's path. It
  // has its own `Leave`, which `goHome` waits on.
  await phone.see('Stand-in')
  await goHome()
})

test('scrolling to an anchor fires the triggers on the way, and no others', async () => {
  const marks = ['half', 'down', 'up', 'seen', 'far']
  // A box that sets the variable of its own name once it comes into view.
  const watched = (id: string): Section => ({
    ...box(id, words(`at ${id}`)),
    triggers: [{ type: 'inView', actions: [set(id)] }],
  })
  const jump = (id: string) => button(`To ${id}`, { type: 'scrollTo', id: `#${id}` })
  // The buttons and marks stand in an overlay, so they can be pressed and read wherever the page
  // has been scrolled to. The two gaps put `#middle` about 2000 pixels down and `far` as much
  // again below it.
  writePage('long', {
    overlays: [
      { style: { alignSelf: 'flex-end' }, sections: [jump('middle'), jump('top'), leave, ...marks.map(when)] },
    ],
    triggers: [
      { type: 'scrollDepth', thresholds: [50], actions: [set('half')] },
      ...['up', 'down'].map((direction) => ({ type: 'scrollDirection', direction, actions: [set(direction)] })),
    ],
    sections: [box('#top'), gap(2000), box('#middle', watched('seen')), gap(2000), box('nested', watched('far'))],
  })
  // Marks that aren't on the screen turn into empty lists, which `flat` drops. The result keeps
  // the order of `marks`, not the order in which the triggers fired.
  const fired = async () =>
    (await Promise.all(marks.map(async (mark) => ((await text(mark).count()) ? mark : [])))).flat()
  await phone.tap('Open long')
  await phone.see('To middle')
  // Nothing may fire from merely opening the page, or the check after the jump would prove little.
  expect(await fired()).toEqual([])
  await phone.tap('To middle')
  // The anchor has come to rest at the very top, so the scrolling is over before the marks are
  // compared.
  await expect.poll(async () => (await text('at seen').boundingBox())?.y).toBe(0)
  // `up` is missing because the way led down only, and `far` because the jump stopped well short
  // of it.
  await expect.poll(fired).toEqual(['half', 'down', 'seen'])
  await phone.tap('To top')
  await phone.see('up')
  await goHome()
})

/** A second of changing colour, recorded by the browser itself. */
const film = `new Promise((resolve) => {
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d')
  const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' })
  let frame = 0
  const timer = setInterval(() => {
    pen.fillStyle = 'hsl(' + ++frame * 12 + ' 80% 50%)'
    pen.fillRect(0, 0, 300, 150)
    if (frame === 30) { clearInterval(timer); recorder.stop() }
  }, 40)
  recorder.ondataavailable = ({ data }) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result)
    reader.readAsDataURL(new Blob([data], { type: 'video/webm' }))
  }
  recorder.start()
})`

test('a video obeys its actions, and rests while another screen covers it', async () => {
  // `evaluate` waits for the recording, thirty frames at 40 ms or about 1.2 seconds, and brings it
  // back as a data address. No video file is needed.
  const uri = await phone.page.evaluate<string>(film)
  const ops = [
    'resume',
    'pause',
    'togglePlay',
    'setMuted',
    'toggleMuted',
    'seek',
    'presentFullscreenPlayer',
    'dismissFullscreenPlayer',
  ]
  writePage('film', {
    sections: [
      { id: 'v', type: 'video', props: { source: { uri }, muted: true, repeat: true, style: { height: 150 } } },
      ...ops.map((op) => button(op, { type: 'video', id: 'v', op, muted: true, time: 0.25 })),
      button('Cover', go('shop')),
      leave,
    ],
  })
  // Read from the element itself. A width above 0 means that the browser has decoded the recording
  // and not just made an empty player.
  const state = () =>
    phone.page.locator('video').evaluate((video: HTMLVideoElement) => ({
      full: document.fullscreenElement === video,
      hasPicture: video.videoWidth > 0,
      muted: video.muted,
      paused: video.paused,
      time: video.currentTime,
    }))
  // The state is polled after the tap, as the player takes a moment to follow. Only the properties
  // named in `expected` are compared.
  const after = async (name: string, expected: object) => {
    await phone.tap(name)
    await expect.poll(state).toMatchObject(expected)
  }
  await after('Open film', { hasPicture: true, muted: true, paused: false })
  await after('pause', { paused: true })
  // The video was paused just before, so the time stays at exactly 0.25 and can be compared
  // without a margin.
  await after('seek', { time: 0.25 })
  await after('toggleMuted', { muted: false })
  await after('setMuted', { muted: true })
  await after('togglePlay', { paused: false })
  // The film page stays in the history under the shop. Its video has to pause there and to play
  // again after `Back`, without any action of its own.
  await after('Cover', { paused: true })
  await phone.see('The Kuvi shop', 'Visit the Shop', 'Your Shop Account')
  await after('Back', { paused: false })
  await after('presentFullscreenPlayer', { full: true })
  // In full screen the video covers the page, and a real click could not reach the button. The
  // event is therefore sent straight to it.
  await text('dismissFullscreenPlayer').dispatchEvent('click')
  await expect.poll(state).toMatchObject({ full: false, paused: true })
  await after('resume', { paused: false })
  await goHome()
})

test.each([
  ['missing', 'There is no such page.'],
  // the answer lacks the page, and names no error
  ['empty', 'This page could not be loaded.'],
])('the page "%s" says what is wrong and has a way back', async (path, message) => {
  // Answers for the `empty` page alone. The request for `missing` goes on to the server, which has
  // no such document.
  await phone.page.route(/pages%2Fempty/, (route) => route.fulfill({ json: { pages: {} } }))
  await phone.tap(`Open ${path}`)
  await phone.see('Something went wrong.', message)
  await phone.tap('Back')
  await gone(message)
})

test('a cart reaches the storefront, whose checkout opens in a window; closing it and a blocked window come back', async () => {
  const carts: unknown[] = []
  // Notes what is posted to it and gives a plain page to a `GET`. The page forbids being framed,
  // so the checkout can be shown only in a window of its own.
  const storefront = createServer(async (request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*').setHeader('X-Frame-Options', 'DENY')
    if (request.method === 'GET') return response.setHeader('Content-Type', 'text/html').end('<h1>Pay here</h1>')
    carts.push({
      url: request.url,
      token: request.headers['x-shopify-storefront-access-token'],
      body: await json(request),
    })
    response.end(JSON.stringify({ data: { cartCreate: { cart: { id: '1', checkoutUrl: 'https://shop.test/pay' } } } }))
  })
  // Port 0 lets the system choose a free one, which is then read from `address()` when a request
  // is passed on.
  await new Promise<void>((resolve) => storefront.listen(0, '127.0.0.1', resolve))
  const context = phone.page.context()
  // stands in for the name's address and certificate
  await context.route('https://shop.test/**', async (route) => {
    // Only the origin is exchanged. The path stays, so the recorded address is the one that the
    // app asked for.
    const url = route
      .request()
      .url()
      .replace('https://shop.test', `http://127.0.0.1:${(storefront.address() as AddressInfo).port}`)
    await route.fulfill({ response: await route.fetch({ url }) })
  })
  // The placeholders are filled in when `Buy` is pressed, not when the page loads: `count` starts
  // at 1, and the order placed after `Three` has to say 3.
  writePage('cart', {
    initialVars: {
      'shopify.domain': 'shop.test',
      'shopify.apiVersion': '2026-01',
      'shopify.token': 'top-secret',
      variant: 7,
      count: 1,
    },
    sections: [
      button('Three', set('count', 3)),
      button('Buy', { type: 'checkout', lines: [{ variantId: '${variant}', quantity: '${count}' }] }),
      leave,
    ],
  })
  try {
    await phone.tap('Open cart')
    await phone.tap('Three')
    // Both run together, because the window may open before the tap has settled.
    const [checkout] = await Promise.all([context.waitForEvent('page'), phone.tap('Buy')])
    await checkout.getByText('Pay here').waitFor()
    // A null `opener` means that the checkout's page has no hold on the app that opened it.
    expect([checkout.url(), await checkout.evaluate(() => window.opener)]).toEqual(['https://shop.test/pay', null])
    // Variant 7 is sent as a global id that ends in 7, and the quantity arrives as the number 3,
    // although both were written as strings with placeholders.
    const input = { lines: [{ merchandiseId: 'gid://shopify/ProductVariant/7', quantity: 3 }] }
    const body = { query: expect.stringContaining('cartCreate(input: $input)'), variables: { input } }
    expect(carts).toEqual([{ url: '/api/2026-01/graphql.json', token: 'top-secret', body }])
    // Asked while the window is still open, so the message awaited below can come only from its
    // closing.
    expect(logged.join()).not.toContain('checkout closed')
    await checkout.close()
    await expect.poll(() => logged.join()).toContain('Shopify checkout closed')

    // as a browser that blocks pop-ups
    await phone.page.evaluate('window.open = () => null')
    await phone.tap('Buy')
    await phone.tap('Continue')
    await phone.see('The checkout could not be opened')
    await expect.poll(() => logged.join()).toContain('Shopify checkout error')
    // The log holds everything since the start of the file, the failed checkout included, and the
    // storefront's token must not turn up anywhere in it.
    expect(logged.join()).not.toContain('top-secret')
    expect(phone.errors).toEqual([])
  } finally {
    // In `finally`, so that a failed check doesn't leave the server listening.
    storefront.close()
  }
})
