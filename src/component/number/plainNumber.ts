/** The signs of all keyboards and clipboards, brought down to the few that mean something in a number. */

/** A typed or pasted text from its first digit on, in Latin digits and the signs . , ٫ : / ' - and space, as far as it is a number. */
export const toPlain = (text: string): string =>
  alike
    .reduce((plain, [signs, sign]) => plain.replace(signs, sign), text.replace(OWN_TAB, '').replace(VULGAR, toFraction))
    .replace(/\p{Nd}/gu, toLatinDigit)
    .replace(/^\D*?(?=[.,٫]?\d|[.,٫]?$)/, '')
    .replace(/[^\d.,٫:/' -].*$/s, STOP)

/**
 * Stands for a letter, or whatever else is no part of a number, and shows nothing. Were it only left out, the next digit would join
 * the last: "7lb8" isn't 78.
 */
const STOP = '\u2060'

/** What the hidden field always begins with. A further one comes from a pasted table. */
const OWN_TAB = '\t'

const alike: readonly (readonly [signs: RegExp, sign: string])[] = [
  // they only say in which direction a text runs
  [/\p{Bidi_Control}/gu, ''],
  [/[،，]/g, ','],
  [/．/g, '.'],
  [/：/g, ':'],
  [/[⁄∕／]/g, '/'],
  [/[’‘´`٬]/g, "'"],
  [/[\p{Dash_Punctuation}−]/gu, '-'],
  [/\s/g, ' '],
]

/** "½", also as the end of "1 ½". */
const VULGAR = /[\s-]?([¼-¾⅐-⅞])/gu
/** Always with "٫", which never groups digits: one and an eighth isn't 1125. */
function toFraction(_: string, sign: string): string {
  const [top, bottom] = sign.normalize('NFKC').split('⁄')
  return `٫${String(Number((Number(top) / Number(bottom)).toFixed(3))).slice(2)}`
}

/** The digits of every script stand together, from 0 to 9. */
function toLatinDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0
  let before = 0
  while (/\p{Nd}/u.test(String.fromCodePoint(code - before - 1))) before++
  return String(before % 10)
}
