/*
 * Pins down how typed keys become a number and how pounds and ounces share one weight. The helper
 * `type` plays the hidden field without rendering it: a key passes through typeNext, valueToParts
 * and partsToValue, and the raw text that results is what the next key is added to. The first
 * group compares what is seen and what the owner got, the second only the latter, and the last
 * tests the arithmetic of the weight on its own.
 */
import { describe, expect, test } from 'vitest'
import { Decimal } from '~/util/decimal'
import type { LocaleOptions } from '~/util/format'
import { ouncesOf, poundsOf, withOunces, withPounds } from './mass'
import { type Digits, notTyped, partsToValue, typeNext, valueToParts } from './numberText'

const separating = (numberDecimal: string) => ({ locale: { numberDecimal } })
const [point, comma] = [separating('.'), separating(',')]

interface Field {
  digits?: Digits
  theme?: LocaleOptions
  placeholder?: string
  /** What stands in the field when it is opened. */
  stored?: string
}

/**
 * Types into the hidden field, "<" for Backspace; a group of keys arrives at once, as from the clipboard. Gives what is seen, the
 * grey digits in brackets, and what the owner got last.
 */
function type(keys: readonly string[], { digits, placeholder = '', stored = '', theme = point }: Field) {
  let typing = notTyped
  // The lone tab is what an untouched field holds; Backspace on it gives an empty text, which
  // typeNext takes as a deletion in `stored`. `emitted` starts as undefined to keep "the owner got
  // nothing" apart from null, an emptied field.
  let [raw, shown, emitted]: [string, string, string | null | undefined] = ['\t', '', undefined]
  for (const key of keys) {
    // Keys are added to `raw`, not to all that was pressed, so a digit beyond the limit is gone:
    // after "1234" a 5 is cut off again.
    typing = typeNext(typing, key === '<' ? raw.slice(0, -1) : raw + key, stored)
    const parts = valueToParts(typing.text, placeholder, digits, theme)
    if (!typing.isFresh) emitted = partsToValue(parts, theme)
    const { placeholder: grey, value } = parts
    raw = parts.raw
    shown =
      `[${grey.whole}]${value.whole}[${grey.decimalPoint}]${value.decimalPoint}${value.fraction}[${value.end}${grey.fraction}]`.replaceAll(
        '[]',
        '',
      )
  }
  return [shown, emitted]
}

const clock = { maxFrac: 0, maxWhol: 2, minWhol: 2 }
const amount = { maxFrac: 3, maxWhol: 4 }
const volume = { maxFrac: 2, maxWhol: 5, thousands: true }
const dose = { fractions: true, maxFrac: 6, maxWhol: 7, thousands: true }

describe('typing a number', () => {
  const check = (keys: string, field: Field, shown: string, emitted: string | null | undefined) =>
    test(`${keys} within ${JSON.stringify(field)}`, () => expect(type([...keys], field)).toEqual([shown, emitted]))
  check('5', { digits: clock }, '[0]5', '05')
  check('579', { digits: clock }, '57', '57')
  check('57<<', { digits: clock }, '[00]', null)
  check('123456', { digits: amount }, '1234', '1234')
  check('75', { digits: { ...clock, max: 59 } }, '[0]7', '07')
  check('1.x', { digits: amount }, '1.[\u2060]', '1')
  check('.5', { digits: amount }, '[0].5', '0.5')
  check('5', { digits: { minFrac: 2 } }, '5[.][00]', '5.00')
  check('5.1', { digits: { minFrac: 2 } }, '5.1[0]', '5.10')
  check('5', { placeholder: '0.00' }, '5[.][00]', '5.00')
  // what ends a number goes with Backspace like any other key
  check('98 6<.6', { digits: amount }, '98.6', '98.6')
  // The x becomes an invisible stop that swallows the first 5; Backspace removes the stop, and the
  // next 5 joins 12.
  check('12x5<5', { digits: amount }, '125', '125')
  // what doesn't count, or not yet, is grey
  check('1 20', { digits: volume }, '1[ 20]', '1')
  check('1 200<', { digits: volume }, '1[ 20]', '1')
  check('1/', { digits: dose }, '1[/]', '1')
  check('1/0', { digits: dose }, '1[/0]', '1')
  check('1/2<4', { digits: dose }, '1/4', '0.25')

  // from what stands there
  check('<0', { stored: '125' }, '120', '120')
  check('<5', { stored: '2.5' }, '2.5', '2.5')
  check('<<<', { stored: '125' }, '[0]', null)
  // The leading zero goes before Backspace takes the 5; were it kept, "012" would be cut to "01".
  check('<12', { digits: clock, stored: '05' }, '12', '12')
  check('7', { stored: '125' }, '7', '7')
  check(' -x', { stored: '125' }, '[0]', undefined)
  check('.', { stored: '125' }, '[0].', undefined)
  // The tab is still there after Backspace, so the stored 125 isn't touched.
  check('.<', { stored: '125' }, '[0]', undefined)
  check('.5', { stored: '125' }, '[0].5', '0.5')
  check('<', {}, '[0]', undefined)
})

describe('a typed text and its number, key by key and at once', () => {
  const check = (text: string, digits: Digits, expected: string, theme: LocaleOptions = point) =>
    test(`${text} on a phone with "${theme.locale?.numberDecimal}"${digits.thousands ? ', with thousands' : ''}`, () => {
      expect(type([...text], { digits, theme })[1]).toBe(expected)
      // A paste gives the whole text at once, while single keys pass through states such as
      // "1,20", read as 1.20 until the last 0 makes it 1200.
      expect(type([text], { digits, theme })[1]).toBe(expected)
    })
  // one sign begins the fraction, whatever the phone's own
  check('2.5', amount, '2.5')
  check('2,5', amount, '2.5')
  check('2.5', amount, '2,5', comma)
  check('2,5', amount, '2,5', comma)
  check('2,5', amount, '2٫5', separating('٫'))
  check('2,5', volume, '2.5')
  check('2.5', volume, '2,5', comma)
  check('1..5', amount, '1.5')
  check('12.3456', amount, '12.345')
  // three digits after it are thousands where amounts are that large
  check('3,450', amount, '3.450')
  check('3.450', amount, '3,450', comma)
  check('1,200', volume, '1200')
  check('1.200', volume, '1200', comma)
  check('1,200.5', volume, '1200.5')
  check('1,20', volume, '1.20')
  check('1,2005', volume, '1.2005')
  // A group can't begin with 0, so this is a fraction, and the comma leaves room for four digits
  // despite a maxFrac of 2.
  check('0,125', volume, '0.125')
  check('1.200', { ...volume, maxFrac: 3 }, '1.200')
  check('1,200,000', { maxWhol: 7, thousands: true }, '1200000')
  check('1,200', volume, '1200', separating('٫'))
  check('1,20,000', { maxWhol: 7, thousands: true }, '120000')
  // other signs group exactly three
  check('1 200 mL', volume, '1200')
  check('1\u202f200,5', volume, '1200,5', comma)
  check('1’200.5', volume, '1200.5')
  check('١٬٢٠٠', volume, '1200', separating('٫'))
  check('1 20', volume, '1')
  check('1 2005', volume, '1')
  check('0 125', volume, '0')
  // what ends a number
  check('7.5', clock, '07')
  check('7:30', clock, '07')
  check('.5', clock, '00')
  check('98/60', { maxFrac: 0, maxWhol: 3 }, '98')
  check('1/2', amount, '1')
  check('7 8', amount, '7')
  check('7-8', amount, '7')
  check('7 lb 8 oz', amount, '7')
  check('90 ml', amount, '90')
  check('90–120', volume, '90')
  check('1 200', amount, '1')
  check('5\'11"', amount, '5')
  check('7lb8oz', amount, '7')
  check('2 x 100 mL', volume, '2')
  check('approx. 90 ml', volume, '90')
  check('\u200f98.6\u200f', amount, '98.6')
  // parts of a tablet or a spoon
  check('1/2', dose, '0.5')
  check('1 1/2', dose, '1.5')
  check('1-1/2', dose, '1,5', comma)
  check('3/16', dose, '0.1875')
  // The quotient has more than six places and is rounded to three, while the 0.1875 of 3/16 is
  // kept whole.
  check('2/3', dose, '0.667')
  check('160/5', dose, '160')
  // At most two digits may stand below the slash: "5/32" is still a ratio on the way, and the last
  // 5 undoes it.
  check('5/325', dose, '5')
  check('2½', amount, '2.5')
  // ⅛ turns into ٫125, takes the space before it along, and is cut to the two places of `volume`.
  check('1 ⅛', volume, '1,12', comma)
  check('½', dose, '0.5')
  check('2.5/3', amount, '2.5')
  check('1.2.3', amount, '1.2')
  // every script
  check('٣٫٥', amount, '3.5')
  check('٣،٥', amount, '3.5')
  check('१२.५', amount, '12.5')
  check('３．５', amount, '3.5')
  // Spreading the text keeps these surrogate pairs whole. The 8 stands 18 places after the first
  // digit of its run, and 18 % 10 is 8.
  check('𝟗𝟠', amount, '98')
})

describe('pounds and ounces', () => {
  const check = (name: string, value: string | null, set: typeof withPounds, typed: string | null, expected: string) =>
    test(name, () =>
      expect(set(value === null ? null : Decimal(value), typed === null ? null : Decimal(typed)).toString()).toBe(
        expected,
      ),
    )
  // 7.5 is 7 lb 8 oz; the 7 stays and 9 / 16 = 0.5625 is added.
  check('ounces leave the pounds', '7.5', withOunces, '9', '7.5625')
  check('sixteen ounces are the next pound', '7.5', withOunces, '16', '8')
  check('ounces alone may be all of the weight', null, withOunces, '118', '7.375')
  check('a fraction of a pound is the ounces', '7.5', withPounds, '8.12', '8.12')
  // 7.9999 is shown as 8 lb 0 oz, so the unseen rest is -0.0001, and 9 + 7.9999 - 8 keeps it.
  check('what is too little to show stays', '7.9999', withPounds, '9', '8.9999')
  check('no pounds leave the ounces', '7.5', withPounds, null, '0.5')
  check('no ounces leave the pounds', '7.5', withOunces, null, '7')
  check('ounces alone', null, withOunces, '3', '0.1875')
  check('pounds leave the ounces', '7.5', withPounds, '8', '8.5')
  test.each([
    ['7.5', '7', '8'],
    ['8.12', '8', '1.92'],
    ['7.9999', '8', '0'],
  ])('%s lb are shown as %s lb %s oz', (value, ...shown) =>
    expect([poundsOf(Decimal(value)), ouncesOf(Decimal(value))].map(String)).toEqual(shown),
  )
})
