// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the placeholders of documents look so
import { afterEach, expect, test, vi } from 'vitest'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { presenter } from '../checkout/ShopifyCheckoutBridge'
import { PageStore } from '../store/PageStore'
import { ActionRunner } from './ActionRunner'
import { openLink } from './openLink'
import { uiReducer, untouched } from './uiReducer'

const phone = memoryPlatform()
installPlatform(phone)
afterEach(() => vi.unstubAllGlobals())

test.each([
  [{ mode: 'back', path: 'shop' }, ['goBack']],
  [{ route: '/activity/diaper', params: { a: 1 }, path: 'shop' }, ['navigate', '/activity/diaper', { a: 1 }]],
  // a screen whose parameters are all optional still reads them
  [{ route: '/account/family/child' }, ['navigate', '/account/family/child', {}]],
  [{ mode: 'replace', path: 'shop' }, ['setParams', { path: 'shop' }]],
  [{ pageId: 'shop' }, ['push', '/dynamic/page', { path: 'shop' }]],
  [{ mode: 'popup', path: 'shop' }, ['navigate', '/dynamic/slideup', { path: 'shop' }]],
  [{ path: 'new' }, ['push', '/dynamic/lazy', { path: 'new' }]],
  [{ mode: 'popup', path: 'new' }, ['push', '/dynamic/lazy-slideup', { path: 'new' }]],
  [{}, []],
])('navigating with %j is %j', (fields, expected) => {
  const calls: unknown[] = []
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push(name, ...args)
  const navigation = {
    goBack: note('goBack'),
    navigate: note('navigate'),
    push: note('push'),
    setParams: note('setParams'),
  }
  const store = new PageStore({ user: () => undefined })
  new ActionRunner({ navigation, store }).execute([{ type: 'navigate', ...fields }])
  expect(calls).toEqual(expected)
})

test('a list runs past what fails, sees the variables of its draw, and changes the page once', async () => {
  const [dispatch, fetch] = [vi.fn(), vi.fn(async (_: string, __: { body: string }) => Response.json({}))]
  vi.stubGlobal('fetch', fetch)
  presenter.present = () => {}
  const vars = { 'shopify.domain': 'shop.test', 'shopify.apiVersion': '1', 'shopify.token': 'secret', size: 'old' }
  const scrollTo = () => expect.unreachable()
  new ActionRunner({ dispatch, scrollTo, vars }).execute([
    { type: 'setVar', key: 'size', value: 'new' },
    { type: 'dance' },
    { type: 'scrollTo', id: '#a' },
    { type: 'checkout', lines: [{ variantId: '${size}' }] },
    { type: 'style', id: 'a', mode: 'toggle' },
  ])
  expect(fetch.mock.calls[0]?.[1].body).toContain('ProductVariant/old')
  expect(dispatch).toHaveBeenCalledOnce()
  expect(uiReducer(untouched, dispatch.mock.calls[0]?.[0])).toEqual({
    styleMode: new Map([['a', 'alt']]),
    varOverrides: { size: 'new' },
  })
})

test.each([
  [['toggle', 'toggle'], 'default'],
  [['loud', 'toggle'], 'default'],
  [['default', 'toggle'], 'alt'],
])('the modes %j end in %s', (modes, last) => {
  const batch = modes.map((mode) => ({ type: 'setStyleMode', id: 'a', mode }) as const)
  expect(uiReducer(untouched, batch).styleMode.get('a')).toBe(last)
})

test('only a trigger fills the placeholders of an event', () => {
  const runner = new ActionRunner({ vars: { page: 'p', threshold: 'hidden' } })
  const actions = [{ type: 'tagEvent', name: 'read', params: { at: '${page} ${threshold}' } }]
  runner.execute(actions)
  runner.execute(actions, { threshold: '50' })
  const sent = phone.sinks.entries().filter(({ args, sink }) => sink === 'analytics' && args[0] === 'read')
  expect(sent.map(({ args }) => args[1])).toEqual([{ at: '${page} ${threshold}' }, { at: 'p 50' }])
})

test('a link opens only with a harmless scheme, whatever the system could open', async () => {
  const good = ['https://a.test/', 'http://a.test/', 'mailto:a@a.test', 'tel:1', 'sms:1', 'com.kuvi.baby://activity']
  const bad = [
    'javascript:alert(1)',
    ' Java\tScript:alert(1)',
    'data:text/html,a',
    'blob:https://a.test/1',
    'file:///a',
    '/a',
    '',
  ]
  for (const url of [...good, ...bad]) await openLink(url)
  expect(phone.host.opened).toEqual(good)
})
