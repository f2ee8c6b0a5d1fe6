/**
 * Typographic characters by name, mostly written as escapes, since the various spaces and dashes
 * look alike in source.
 */
export const char = {
  apos: "'",
  bull: '\u2022',
  deg: '\u00b0',
  ldquo: '\u201c',
  lsquo: '\u2018',
  nbsp: '\u00a0',
  ndash: '\u2013',
  nnbsp: '\u202f',
  mdash: '\u2014',
  quot: '"',
  rdquo: '\u201d',
  rsquo: '\u2019',
  star: '\u2731',
  thinsp: '\u2009',
  fwdslash: '/',
} as const

export const emoji = { alarmClock: '⏰', babyBottle: '🍼', bed: '🛏', hourglass: '⌛' } as const
