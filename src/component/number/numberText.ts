/** What a number field makes of its keys: texts in, texts out, in the separators of the device. */
import type { LocaleOptions } from '~/util/format'

export interface Digits {
  /** The most whole digits; no limit when absent. */
  maxWhol?: number
  /** The most fraction digits; 0 is for whole numbers. */
  maxFrac?: number
  /** Whole digits of the grey default, 1 unless told otherwise. */
  minWhol?: number
  minFrac?: number
  /** A digit that would lead beyond it isn't taken. */
  max?: number
  /** For amounts that go into the thousands: there "1,200" is twelve hundred, and not 1.2. */
  thousands?: boolean
}

interface Split {
  /** With the signs that group its digits, as they were typed. */
  whole: string
  decimalPoint: string
  fraction: string
  /** The sign after which no digit counts. */
  end: string
}
export interface NumberParts {
  /** What was typed. */
  value: Split
  /** The grey digits around it; they are part of the result. */
  placeholder: Omit<Split, 'end'>
  /** The text of the hidden field: a tab to delete when nothing is typed yet, then what was typed. */
  raw: string
}

const separatorOf = (theme: LocaleOptions) => theme.locale?.numberDecimal || '.'

export function valueToParts(
  value: string,
  placeholder: string,
  digits: Digits | undefined,
  theme: LocaleOptions,
): NumberParts {
  const typed = split(value, digits, theme)
  const grey = split(placeholder || defaultPlaceholder(digits, theme), digits, theme)
  return {
    value: typed,
    placeholder: {
      // whole digits push the grey ones out from the right, fraction digits from the left
      whole: grey.whole.slice(0, Math.max(0, grey.whole.length - typed.whole.length)),
      decimalPoint: typed.decimalPoint ? '' : grey.decimalPoint,
      fraction: grey.fraction.slice(typed.fraction.length),
    },
    raw: `\t${typed.whole}${typed.decimalPoint}${typed.fraction}${typed.end}`,
  }
}

/** The number as its owner gets it, always one that can be read; null when no digit is typed. */
export function partsToValue({ value, placeholder }: NumberParts, theme: LocaleOptions): string | null {
  if (!value.whole && !value.fraction) return null
  const whole = toDigits(placeholder.whole + value.whole) || '0'
  const fraction = value.fraction + placeholder.fraction
  return fraction ? whole + separatorOf(theme) + fraction : whole
}

/** An open field. */
export interface Typing {
  /** Of the hidden field. */
  text: string
  /** No key has counted yet: the old value stands. */
  isFresh: boolean
}
export const notTyped: Typing = { text: '', isFresh: true }

/** After a key, given the value that the field was showing. A sign without a digit is no number yet, and changes nothing. */
export function typeNext({ isFresh }: Typing, text: string, shown: string): Typing {
  if (!isFresh) return { text, isFresh }
  // Backspace took the tab: it is meant for the last digit of what stands there
  if (!text && shown) return { text: shown.replace(/^0+(?=\d)/, '').slice(0, -1), isFresh: false }
  return { text, isFresh: !/\p{Nd}/u.test(text) }
}

/**
 * Reads a text as far as the limits allow. A point or a comma begins the fraction, whichever the device uses; the next sign ends
 * the number, as do a colon and a slash, so that "98/60" never becomes 9860. Anything else is passed over.
 */
function split(text: string, digits: Digits | undefined, theme: LocaleOptions): Split {
  const { max = Number.POSITIVE_INFINITY, thousands } = digits ?? {}
  const { maxFrac = Number.POSITIVE_INFINITY, maxWhol = Number.POSITIVE_INFINITY } = getDigits(digits)
  const separator = separatorOf(theme)
  const grouping = thousands ? (separator === '.' ? ',' : '.') : ''
  const plain = toPlain(text).replace(maxFrac === 0 ? /^\D+/ : /^[:/]+/, '')
  const [, whole = '', sign = '', fraction = '', end = ''] = patternOf(grouping).exec(plain) ?? []

  const all = toDigits(whole)
  let fits = all.slice(0, maxWhol)
  while (Number(fits) > max) fits = fits.slice(0, -1)
  if (fits !== all) return { ...nothing, whole: fits }
  if (maxFrac === 0) return { ...nothing, whole, end: sign || end }
  // cut to three digits, "1,2005" would turn into thousands
  const room = sign && sign === grouping ? Math.max(4, maxFrac) : maxFrac
  return { whole, decimalPoint: sign === grouping ? sign : sign && separator, fraction: fraction.slice(0, room), end }
}
const nothing: Split = { whole: '', decimalPoint: '', fraction: '', end: '' }

/** After the sign that groups, three digits are thousands, and any other number of them a fraction. */
function patternOf(grouping: string): RegExp {
  const groups = grouping && `[1-9]\\d{0,2}(?:[${grouping}]\\d{3}(?!\\d))+|`
  return new RegExp(`^(${groups}\\d*)(?:([.,٫])[.,٫]*(\\d*))?([.,٫:/])?`)
}

/** Only digits and the signs that mean something, in the form that all keyboards have. A word ends the number: "7 lb 8 oz" isn't 78. */
const toPlain = (text: string): string =>
  text
    .replace(/(\p{Nd}[^\p{L}]*)\p{L}.*\p{Nd}.*$/su, '$1')
    .replace(/\p{Nd}/gu, toLatinDigit)
    .replace(/[،，]/g, ',')
    .replace(/．/g, '.')
    .replace(/[^\d.,٫:/]/g, '')

/** The digits of every script stand together, from 0 to 9. */
function toLatinDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0
  let before = 0
  while (/\p{Nd}/u.test(String.fromCodePoint(code - before - 1))) before++
  return String(before % 10)
}

const toDigits = (text: string) => text.replace(/\D/g, '')

function defaultPlaceholder(digits: Digits | undefined, theme: LocaleOptions): string {
  const { maxFrac, minFrac = 0, minWhol = 1 } = getDigits(digits)
  return '0'.repeat(minWhol) + (maxFrac !== 0 && minFrac > 0 ? separatorOf(theme) : '') + '0'.repeat(minFrac)
}

function getDigits(digits: Digits = {}): Digits {
  const limit = (count: number | undefined) => (count === undefined ? undefined : Math.max(0, Math.trunc(count)))
  return {
    maxFrac: limit(digits.maxFrac),
    maxWhol: limit(digits.maxWhol),
    minFrac: limit(digits.minFrac),
    minWhol: limit(digits.minWhol),
  }
}
