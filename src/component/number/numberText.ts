/** What a number field makes of its keys: texts in, texts out, in the separators of the device. */
import { Decimal } from '~/util/decimal'
import type { LocaleOptions } from '~/util/format'
import { toPlain } from './plainNumber'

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
  /** "1 1/2" is one and a half. Elsewhere a slash stands between two numbers, as in a blood pressure of 98/60. */
  fractions?: boolean
}

interface Split {
  /** With the signs that group its digits, as they were typed; or all of "1 1/2". */
  whole: string
  decimalPoint: string
  fraction: string
  /** The sign after which no digit counts, and what may still come to count: " 20" while "1 200" is being typed. */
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
  const ratio = RATIO.exec(value.whole)
  if (ratio) return Decimal.format(toQuotient(ratio), theme)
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
  return { text, isFresh: !/\d/.test(toPlain(text)) }
}

/**
 * Reads a text as far as the limits allow. A point or a comma begins the fraction, whichever the device uses; any other sign ends
 * the number, so that "98/60" never becomes 9860, nor "7 8" 78.
 */
function split(text: string, digits: Digits | undefined, theme: LocaleOptions): Split {
  const { fractions, max = Number.POSITIVE_INFINITY, thousands } = digits ?? {}
  const { maxFrac = Number.POSITIVE_INFINITY, maxWhol = Number.POSITIVE_INFINITY } = getDigits(digits)
  const separator = separatorOf(theme)
  // the sign that the app's own texts group with
  const grouping = thousands ? (separator === ',' ? '.' : ',') : ''
  const plain = toPlain(text)
  const ratio = fractions && RATIO.exec(plain)
  if (ratio) return { ...nothing, whole: ratio[0], end: plain.slice(ratio[0].length) }
  const { whole = '', sign = '', fraction = '', end = '' } = patternOf(grouping).exec(plain)?.groups ?? {}

  const all = toDigits(whole)
  let fits = all.slice(0, maxWhol)
  while (Number(fits) > max) fits = fits.slice(0, -1)
  if (fits !== all) return { ...nothing, whole: fits }
  // ".5" hours are none, rather than five
  if (maxFrac === 0) return { ...nothing, whole: whole || (fraction && '0'), end: sign ? separator : end }
  // a fourth digit stays: cut to three, "1,2005" would be read as 1200
  const room = sign && sign === grouping ? Math.max(4, maxFrac) : maxFrac
  return { whole, decimalPoint: sign === grouping ? sign : sign && separator, fraction: fraction.slice(0, room), end }
}
const nothing: Split = { whole: '', decimalPoint: '', fraction: '', end: '' }

/**
 * After a sign that groups, three digits are thousands; after the comma or point any other number of them is a fraction. India groups
 * by two before the last three. While the digits of a group arrive one by one, they wait behind the number's end.
 */
function patternOf(grouping: string): RegExp {
  const groups =
    grouping &&
    `[1-9]\\d{0,2}(?<group>[${grouping}' ])\\d{3}(?:\\k<group>\\d{3})*(?!\\d)|[1-9]\\d?(?:,\\d\\d)+,\\d{3}(?!\\d)|`
  return new RegExp(
    `^(?<whole>${groups}\\d*)(?:(?<sign>[.,٫])[.,٫]*(?<fraction>\\d*))?(?<end>${grouping ? '.*' : '.?'})`,
  )
}

/** "3/4" or "2 1/2". A longer number isn't part of one: "160/5" is a strength, of 160 mg in 5 mL. */
const RATIO = /^(?:(?<whole>\d{1,3})[ -]+)?(?<top>\d)\/(?<bottom>[1-9]\d?)(?!\d)/

/** Halves, quarters and so on are exact; a third is 0.333. */
function toQuotient({ groups: { whole = '0', top = '0', bottom = '1' } = {} }: RegExpExecArray): Decimal {
  const quotient = Decimal(top).div(bottom)
  return (quotient.decimalPlaces > 6 ? quotient.round(3) : quotient).plus(whole)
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
