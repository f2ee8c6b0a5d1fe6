/** What a number field makes of its keys: texts in, texts out, in the separators of the device. */
import { Decimal } from '~/util/decimal'
import type { LocaleOptions } from '~/util/format'

export interface Digits {
  /** The most whole digits; no limit when absent. */
  maxWhol?: number
  /** The most fraction digits; 0 takes no separator either. */
  maxFrac?: number
  /** Whole digits of the grey default, 1 unless told otherwise. */
  minWhol?: number
  minFrac?: number
}

interface Split {
  whole: string
  decimalPoint: string
  fraction: string
}
export interface NumberParts {
  /** What was typed. */
  value: Split
  /** The grey digits around it; they are part of the result. */
  placeholder: Split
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
    raw: `\t${typed.whole}${typed.decimalPoint}${typed.fraction}`,
  }
}

/** The number as its owner gets it, always one that can be read; null when nothing is typed. */
export function partsToValue({ value, placeholder }: NumberParts, theme: LocaleOptions): string | null {
  if (!value.whole && !value.decimalPoint && !value.fraction) return null
  return toValidDecimal(
    placeholder.whole +
      value.whole +
      placeholder.decimalPoint +
      value.decimalPoint +
      value.fraction +
      placeholder.fraction,
    theme,
  )
}

/** Keeps the longest beginning that the limits allow: a digit too many, a letter or a second separator ends it. */
function split(text: string, digits: Digits | undefined, theme: LocaleOptions): Split {
  const { maxWhol, maxFrac } = getDigits(digits)
  const separator = separatorOf(theme)
  const either = `[.${separator.replace(/[\]\\^-]/g, '\\$&')}]`
  const fraction = maxFrac === 0 ? '' : `(?:(${either})(\\d{0,${maxFrac ?? ''}}))?`
  const [, whole = '', typedSeparator = '', rest = ''] =
    new RegExp(`^\\t?(\\d{0,${maxWhol ?? ''}})${fraction}`).exec(text) ?? []
  return { whole, decimalPoint: typedSeparator && separator, fraction: rest }
}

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

function toValidDecimal(text: string, theme: LocaleOptions): string | null {
  try {
    Decimal.parse(text, theme)
    return text
  } catch {
    // "5." while the fraction is still to come
    try {
      return Decimal.format(Decimal.parse(text, { ...theme, strict: false }), theme)
    } catch {
      return null
    }
  }
}
