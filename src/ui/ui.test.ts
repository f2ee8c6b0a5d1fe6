/*
 * Checks the theme, the text lookup, the validators, the form errors and the style helpers, mostly
 * through tables of input and expected result. Small `check` helpers register a test of its own
 * for each case, so that a failure names its input. Vitest lifts the mock of the toolkit above the
 * imports, so the modules imported here already see it. The active theme variant is shared module
 * state, which a test that switches it has to put back.
 */
import { isValidElement, type ReactElement } from 'react'
import { describe, expect, test, vi } from 'vitest'
import { FormError, hasError, hasScreenError, setErrorInline } from '~/util/formError'
import { toOwnAddresses } from './emailLists'
import type { IconColorKey } from './palette'
import { flattenStyle, omitStyle, partitionStyle, pickStyle } from './style'
import { t, tr } from './translate'
import { uiConfig } from './uiConfig'
import { baseEmail, email, name, phone, zip } from './validate'

// the toolkit takes seconds to load, and only the name of its text element matters here
vi.mock('~/platform/ui', () => ({ Text: 'text' }))

describe('theme', () => {
  const { std, dark } = uiConfig
  // Without a third argument the colour must be the same in both variants. Colours end in their
  // alpha: 7f in `charcoal50` is 127 of 255, about half.
  const check = (key: IconColorKey, light: string | undefined, night = light) =>
    test(key, () => expect([std.color[key], dark.color[key]]).toEqual([light, night]))
  check('charcoal', '#403f3bff', '#ffffffff')
  check('charcoal50', '#403f3b7f', '#ffffff7f')
  check('dandelionIcon', undefined, '#d6d2c5ff')
  check('redErrorBg', '#fdefefff', '#3f3540ff')
  check('skeleton', '#405f4e14', '#ffffff14')
  check('skeletonSubtle', '#405f4e0f', '#ffffff0f')
  check('softGreen70', '#c9e9b2ff')
  check('sunnyYellowLight', '#ffce4c4c')
  check('uiStatusBar', '#999999ff')
  check('whiteNight', '#f7f7f7ff', '#333b4dff')
  check('whiteTransparent', '#ffffffff', '#ffffff00')

  test('both palettes are complete', () => {
    // `std` is left out of the count because it isn't a colour: through it the dark palette
    // reaches the light ones.
    const [light, night] = [std, dark].map(({ color }) => Object.keys(color).filter((key) => key !== 'std'))
    expect([light?.length, night?.length]).toEqual([115, 116])
    expect(dark.color.std.charcoal).toBe(std.color.charcoal)
  })

  test('the one handed down wins over the active one, whose change is announced', () => {
    const heard: boolean[] = []
    const stop = uiConfig.onChange(() => heard.push(uiConfig.darkActive))
    uiConfig.darkActive = true
    // Setting the same value again must not call the handlers, hence a single `true` in `heard`.
    uiConfig.darkActive = true
    expect([uiConfig(), uiConfig({}), uiConfig({ ui: std }), uiConfig({ props: { ui: std } })]).toEqual([
      dark,
      dark,
      std,
      std,
    ])
    // Set back before `stop()`, so that the return to light is heard as well. Left out, the
    // variant would stay dark for the tests that follow.
    uiConfig.darkActive = false
    stop()
    expect(uiConfig()).toBe(std)
    expect(heard).toEqual([true, false])
  })

  test('can be logged and spread', () => {
    // The variants refer to each other, so without `toJSON` this would throw on the circle. A
    // spread takes own members only: it keeps `color` but loses `toJSON`.
    expect(JSON.stringify({ ui: dark })).toBe('{"ui":"[ui dark]"}')
    expect({ ...dark, extra: 1 }.color).toBe(dark.color)
  })
})

describe('texts', () => {
  const check = (path: string, text: string | undefined) => test(path, () => expect(t(path)).toBe(text))
  check('error.form.default', 'There is a problem with your entry')
  // A path must end at a text. One that stops at a group, goes on past a text or names an
  // inherited member such as `constructor` gives undefined.
  check('error.form', undefined)
  check('error.form.default.x', undefined)
  check('error.form.constructor', undefined)
  check('error..form', undefined)
  check('data.examplePhone.', '555-555-5555')
  check('error.phone.invalid', 'Invalid format (ex. 555-555-5555)')
  check(
    'screen.register.error.email.invalid',
    'This email\u00a0address is invalid. Please enter an address like name@example.com',
  )

  test('a path as a template or in pieces', () => {
    expect([t`error.${'email'}.${'inviteSelf'}`, t('error', 'email', 'inviteSelf')]).toEqual(
      Array(2).fill('You cannot invite yourself'),
    )
  })

  test('styled parts stand in a text of their own', () => {
    const shown = tr('error.phone.invalid') as ReactElement<{
      children: [string, ReactElement<{ children: string }>, string]
    }>
    // The list becomes one element with three children, the middle one an element around the
    // example number.
    const [before, example, after] = shown.props.children
    expect([before, isValidElement(example) && example.props.children, after]).toEqual([
      'Invalid format (ex. ',
      '555-555-5555',
      ')',
    ])
  })
})

describe('validators', () => {
  const check = (rule: { validate(input: string): string | undefined }, cases: [string, string | undefined][]) => {
    // The name is cut to 40 characters because some inputs below are 50,000 and more.
    for (const [input, code] of cases)
      test(`'${input.slice(0, 40)}' ${code ?? 'is valid'}`, () => expect(rule.validate(input)).toBe(code))
  }
  const long = (length: number) => `${'a'.repeat(length - '@mail.test'.length)}@mail.test`
  // The shape is tested before the length, so the two huge inputs give `invalid` and not
  // `maxlength`. They would also hang the test if the pattern began to backtrack.
  check(baseEmail, [
    ['a@example.com', undefined],
    ['A.b+c_@x-y.mail.test', undefined],
    [' a@mail.test', 'invalid'],
    ['a@mail', 'invalid'],
    ['a@-mail.test', 'invalid'],
    ['a.@mail.test', 'invalid'],
    ['a@mail.t3', 'invalid'],
    ['', 'invalid'],
    [long(254), undefined],
    [long(255), 'maxlength'],
    [`${'a'.repeat(50_000)}!`, 'invalid'],
    [`a@${'a-'.repeat(50_000)}`, 'invalid'],
  ])
  // These rules come on top of the shape. Capitals don't get a misspelt domain through, and one
  // address at a domain can be refused while another there passes.
  check(email, [
    ['A@Mail.test', undefined],
    ['a@example.com', 'invalid'],
    ['a@mail.con', 'invalid'],
    ['a@GMIAL.com', 'invalid'],
    ['a@gmail.com', undefined],
    ['support@kuvi.example', 'invalid'],
    ['test+1@kuvi.example', undefined],
  ])
  // Length is measured after normalising: the second input has 67 characters, of which 64 remain.
  check(name, [
    ['  ', 'required'],
    [` ${'a'.repeat(64)}  `, undefined],
    ['a'.repeat(65), 'maxlength'],
  ])
  // Punctuation is dropped first. After `+1` exactly ten digits must follow; any other country
  // code starts with 2 to 9 and needs seven more digits, so `+2123456` is one short.
  check(phone, [
    ['', 'required'],
    ['(555) 555-5555', undefined],
    ['+15555555555', undefined],
    ['+1555555555', 'invalid'],
    ['+2123456', 'invalid'],
    ['+21234567', undefined],
  ])
  // The dash is dropped, which leaves nine digits where exactly five are accepted.
  check(zip, [
    ['12345', undefined],
    ['12345-6789', 'invalid'],
  ])

  // `email` refuses whatever these patterns match, so they must not reach too far: `tessa` at the
  // contact's domain and `team.mom` at gmail.com have to stay usable.
  test.each([
    ['support@baby.example.org', 'team@baby.example.org', true],
    ['anna@example.org', 'demo@example.org', true],
    ['anna@example.org', 'tessa@example.org', false],
    ['anna@gmail.com', 'team.mom@gmail.com', false],
  ])('with %s to write to, %s is one of our own: %s', (contact, address, isOwn) => {
    const own = toOwnAddresses(contact, 'baby.example.org')
    expect(own.some((pattern) => pattern.test(address))).toBe(isOwn)
  })

  test('assertValid names the kind and the code', () => {
    expect(() => baseEmail.assertValid('x')).toThrow(
      expect.objectContaining({ code: 'email.invalid', message: "email.invalid 'x'" }),
    )
  })
})

describe('form errors', () => {
  // `.inline` is a mark and no error by itself: alone it counts for nothing, beside an error it
  // keeps that error from counting for the screen. After translation it holds a text instead of
  // `true` and must still work.
  test.each([
    [undefined, false, false],
    [{}, false, false],
    [{ '.inline': true }, false, false],
    [{ name: 'required' }, true, true],
    [{ name: 'required', '.inline': true }, true, false],
    // as translated for display
    [{ beginDt: 'Cannot be in the future', '.inline': 'error..inline.true' }, true, false],
  ])('%j', (map, error, screen) => expect([hasError(map), hasScreenError(map)]).toEqual([error, screen]))

  test('setErrorInline marks the map itself', () => {
    // The same object has to come back, since the caller's map is changed in place; undefined
    // passes through.
    const map = { name: 'required' }
    expect([setErrorInline(map) === map, hasScreenError(map), setErrorInline(undefined)]).toEqual([
      true,
      false,
      undefined,
    ])
  })

  test('the message holds map and cause', () => {
    // With the stack removed the cause appears as name and message, a text that doesn't vary with
    // file paths.
    const cause = Object.assign(new TypeError('x'), { stack: undefined })
    expect(new FormError({ form: 'unknown' }, cause).message).toBe(
      'FormError {"formError":{"form":"unknown"},"cause":"TypeError: x"}',
    )
    expect(new FormError({}).isEmpty).toBe(true)
  })
})

describe('styles', () => {
  // Later entries win and empty ones are skipped, so height 20 replaces 10.
  const list = [{ height: 10, color: 'red' }, null, { height: 20 }]
  // `size` and `outer` name groups of properties: `outer` takes the margin and leaves the padding.
  // The results are computed while the table is built, so a helper that throws fails the whole
  // file and not one row.
  test.each([
    ['pick', pickStyle(list, 'size'), { height: 20 }],
    ['pick of nothing', pickStyle(undefined, 'size'), undefined],
    [
      'pick a group and a property',
      pickStyle({ margin: 1, height: 2, width: 3 }, 'margin', 'height'),
      { margin: 1, height: 2 },
    ],
    ['names as a list', omitStyle(list, ['size']), { color: 'red' }],
    [
      'partition',
      partitionStyle({ margin: 4, padding: 8, color: 'red' }, 'outer'),
      [{ margin: 4 }, { padding: 8, color: 'red' }],
    ],
    ['partition of nothing', partitionStyle(undefined, 'outer'), [{}, {}]],
    ['flatten', flattenStyle([[{ top: 1 }, [false, { top: 2 }]], { left: 3 }]), { top: 2, left: 3 }],
  ])('%s', (_, result, expected) => expect(result).toEqual(expected))
})
