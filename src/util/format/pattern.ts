const DAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
export const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

const pad = (n: number, width: number) => String(n).padStart(width, '0')
const named = (name: string, width: number) =>
  width === 6 ? name.slice(0, 2) : width === 5 ? name.slice(0, 1) : width === 4 ? name : name.slice(0, 3)

function part(letter: string, width: number, dt: Date): string {
  switch (letter) {
    case 'y':
      return width === 2 ? pad(dt.getFullYear() % 100, 2) : pad(dt.getFullYear(), width)
    case 'M':
    case 'L':
      return width > 2 ? named(MONTHS[dt.getMonth()] ?? '', width) : pad(dt.getMonth() + 1, width)
    case 'd':
      return pad(dt.getDate(), width)
    case 'E':
      return named(DAYS[dt.getDay()] ?? '', width)
    case 'H':
      return pad(dt.getHours(), width)
    case 'h':
      return pad(dt.getHours() % 12 || 12, width)
    case 'm':
      return pad(dt.getMinutes(), width)
    case 's':
      return pad(dt.getSeconds(), width)
    case 'S':
      return pad(dt.getMilliseconds(), 3).slice(0, width)
    case 'a':
      return dt.getHours() < 12 ? 'AM' : 'PM'
    default:
      throw new Error(`unknown date pattern letter '${letter}'`)
  }
}

/** The local date by a Unicode pattern: y M L d E H h m s S a, with fixed text in apostrophes. */
export const format = (dt: Date | number, pattern: string): string =>
  pattern.replace(
    /'([^']*)'|([A-Za-z])\2*/g,
    (token, quoted: string | undefined) => quoted ?? part(token.charAt(0), token.length, new Date(dt)),
  )
