import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { type Firebase, installPlatform, platform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { call, familyInviteDelete, familyTrackzSync2 } from './cloudfn'
import { anonUserEmail, tagErrorPreAuth } from './crash'
import { AllMetric, clearLog, DebugMetric, getLog, MetricFanOut } from './metric'
import { popTagScreen, pushTagScreen, tagClick, wrapTagClick } from './tag'

const crashes = () =>
  platform.sinks
    .entries()
    .filter(({ sink }) => sink === 'crash')
    .map(({ call, args }) => [call, ...args])

describe('usage metrics', () => {
  beforeEach(() => {
    DebugMetric.tagScreen(undefined)
    clearLog()
  })

  test('the real event and screen win over attributes', () => {
    AllMetric.tagScreen('S')
    AllMetric.tagEvent('E', { a: 1, event: 'x' })
    const at = expect.any(Number)
    expect(getLog()).toEqual([
      { at, event: 'screen', screen: 'S' },
      { at, a: 1, event: 'E', screen: 'S' },
    ])
  })

  test('the newest 2000 stay', () => {
    for (let i = 0; i <= 2000; i++) DebugMetric.tagEvent('E', { i })
    expect([getLog().length, getLog()[0]?.i]).toEqual([2000, 1])
  })

  test('a failing target ends the walk but never a press', () => {
    const failing = { ...DebugMetric, tagClick: () => expect.fail('down') }
    expect(() => new MetricFanOut([failing, DebugMetric]).tagClick('x')).toThrow('down')
    expect(getLog()).toEqual([])
    vi.spyOn(AllMetric, 'tagClick').mockImplementationOnce(failing.tagClick)
    vi.spyOn(console, 'warn').mockImplementationOnce(() => {})
    expect(wrapTagClick('save', (n: number) => n + 1)(1)).toBe(2)
    tagClick('next')
    expect(getLog()).toEqual([expect.objectContaining({ event: 'click', target: 'next' })])
  })

  test('work without a screen has a name of its own', () => {
    pushTagScreen('background')
    tagClick('a')
    popTagScreen()
    tagClick('b')
    expect(getLog().map(({ event, screen }) => [event, screen])).toEqual([
      ['screen', 'background'],
      ['click', 'background'],
      ['screen', undefined],
      ['click', undefined],
    ])
  })
})

test.each([
  [' Me@Mail.Test', '*@mail.test'],
  ['nobody', undefined],
])('crash reports know %s as %s', (address, user) => expect(anonUserEmail(address)).toBe(user))

test('the anonymous user is taken back even when recording fails', async () => {
  installPlatform(memoryPlatform())
  vi.spyOn(platform.sinks.crash, 'recordError').mockImplementationOnce(() => expect.fail('down'))
  tagErrorPreAuth(new Error('x'), 'a@mail.test')
  await vi.waitFor(() =>
    expect(crashes()).toEqual([
      ['setUserId', '*@mail.test'],
      ['setUserId', ''],
    ]),
  )
})

describe('cloud function', () => {
  const sent: unknown[] = []
  /** A back end that gives these answers in turn; a text is the code of a failure. */
  const answer = (...answers: (string | object)[]) => {
    const callable = (name: string) => async (payload: unknown) => {
      sent.push([name, payload])
      const next = answers.shift()
      if (typeof next === 'object') return { data: next }
      throw Object.assign(new Error(`failed ${next}`), { code: next })
    }
    installPlatform(memoryPlatform({ firebase: { callable, auth: { currentUser: { uid: 'U' } } } as Firebase }))
  }
  const settle = async (promise: Promise<unknown>) => {
    const result = promise.then(
      (data) => ({ data }),
      (error) => ({ error }),
    )
    await vi.runAllTimersAsync()
    return result as Promise<{ data?: unknown; error?: { formError: unknown; message: string } }>
  }
  const reports = () => crashes().filter(([call]) => call === 'recordError')

  beforeEach(() => {
    sent.length = 0
    vi.useFakeTimers()
    vi.spyOn(console, 'error').mockImplementation(() => {})
  })
  afterEach(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })

  test('a failure that may pass is tried once more after a second', async () => {
    answer('unavailable', { nextSyncKey: 'n', trackz: {} })
    const begin = Date.now()
    expect(await settle(familyTrackzSync2('F', 'P'))).toEqual({ data: { nextSyncKey: 'n', trackz: {} } })
    const call = ['appDev', { action: '/family/trackz/sync2', familyKey: 'F', prevSyncKey: 'P' }]
    expect([sent, Date.now() - begin, reports()]).toEqual([[call, call], 1000, []])
  })

  test.each([
    ['deadline-exceeded', 1, 'disconnectedNetwork'],
    ['unavailable', 2, 'disconnectedNetwork'],
    ['not-found', 1, 'serverError'],
  ])('%s: %i calls, %s', async (code, calls, form) => {
    answer(code, code)
    const { error } = await settle(familyTrackzSync2('F', 'P'))
    expect([sent.length, error?.formError]).toEqual([calls, { form }])
    expect(reports().length).toBe(form === 'serverError' ? 1 : 0)
  })

  test('a refusal is reported with both ideas of the user', async () => {
    answer('permission-denied', 'permission-denied')
    const { error } = await settle(familyTrackzSync2('F', 'P', { userKey: 'U' }))
    expect(error?.formError).toEqual({ form: 'serverError' })
    expect(reports()).toEqual([
      [
        'recordError',
        expect.objectContaining({ message: expect.stringMatching(/^\[WARN\] .* userKey: U \(opts.userKey: U\)$/) }),
      ],
    ])
  })

  test('an account that exists is an answer, a bug is a bug', async () => {
    const existing = Object.assign(new Error('x'), { code: 'already-exists', details: { email: 'accountExists' } })
    answer()
    vi.spyOn(platform.firebase, 'callable').mockReturnValueOnce(() => Promise.reject(existing))
    expect((await settle(call('/familyInvite/find'))).error).toMatchObject({
      formError: { form: 'serverError' },
      cause: existing,
    })
    vi.spyOn(platform.firebase, 'callable').mockReturnValueOnce(() => Promise.reject(new TypeError('y')))
    expect((await settle(call('/familyInvite/find'))).error).toEqual(new TypeError('y'))
    expect(reports()).toEqual([])
  })

  test('crash reports get no address, in no form', async () => {
    answer({}, {})
    await settle(call('/familyInvite/create', { email: 'a@mail.test', familyKey: 'F', name: 'Ann' }))
    await settle(familyInviteDelete('a%40mail%2Etest', 'F'))
    expect(crashes()).toEqual([
      ['log', 'cloudfn /familyInvite/create({"familyKey":"F","name":"Ann"})'],
      ['log', 'cloudfn /familyInvite/delete({"familyKey":"F"})'],
    ])
  })
})
