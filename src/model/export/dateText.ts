import { fromIsoDate, toIsoDate } from '~/util/date'
import { isAbsent } from '~/util/maybe'

/** "2026-03-01 15:05:00" on the clocks of that zone; UTC for a record without one. */
export function datetimeInZone(dt: Date | null | undefined, timeZone: string | null | undefined): string | undefined {
  if (!dt) return undefined
  const parts = new Map(
    formatterOf(timeZone || 'UTC')
      .formatToParts(dt)
      .map(({ type, value }) => [type, value]),
  )
  const part = (name: Intl.DateTimeFormatPartTypes) => parts.get(name) ?? ''
  return `${part('year')}-${part('month')}-${part('day')} ${part('hour')}:${part('minute')}:${part('second')}`
}

/** Making one takes longer than writing a hundred lines. */
const formatterz = new Map<string, Intl.DateTimeFormat>()

function formatterOf(timeZone: string): Intl.DateTimeFormat {
  const known = formatterz.get(timeZone)
  if (known) return known
  const made = createFormatter(timeZone)
  formatterz.set(timeZone, made)
  return made
}

function createFormatter(timeZone: string): Intl.DateTimeFormat {
  const two = '2-digit'
  const options = {
    year: 'numeric',
    month: two,
    day: two,
    hour: two,
    minute: two,
    second: two,
    hourCycle: 'h23',
  } as const
  try {
    return new Intl.DateTimeFormat('en-US', { ...options, timeZone })
  } catch {
    // a zone that this device doesn't know must not stop the export
    return new Intl.DateTimeFormat('en-US', { ...options, timeZone: 'UTC' })
  }
}

/** Old records hold "03/05/2025" or "03/05/25". What can't be read stays as it is. */
export function birthDateText(stored: unknown): string | undefined {
  if (isAbsent(stored)) return undefined
  const text = String(stored)
  const [, month = '', day = '', year = ''] = /^(\d{1,2})\/(\d{1,2})\/(\d{4}|\d{2})$/.exec(text) ?? []
  const iso = year
    ? `${year.length === 2 ? `20${year}` : year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
    : text
  const dt = fromIsoDate(iso)
  return dt ? toIsoDate(dt) : text
}
