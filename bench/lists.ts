/** A long list of records under a thumb, on a phone that isn't new. */
import type { TrackForm } from '../src/commons/types'
import { HOUR } from '../src/util/date'
import { Decimal } from '../src/util/decimal'
import { seedFamily } from '../test/seed'
import { type Figure, spread } from './figure'
import { framesOfScrolling, logIn, startPhones } from './phones'
import { stage } from './stage'

const ENTRIES = 1000

export async function listFigures(): Promise<Figure[]> {
  const url = await stage.url()
  const phones = startPhones()
  try {
    const { childKey, email, familyKey } = await seedFamily({ url, email: 'anna@home.test', days: 2, more: doses() })
    const phone = await phones.create()
    await logIn(phone, url, email)
    await phone.open('child/history/medical', { childKey, familyKey, trackTypeKey: 'MEDICAL.MEDICINE' })
    await phone.at('trackRow').waitFor()
    await phone.page.waitForFunction('bench.used < Date.now() - 2000')

    // only onwards, so that every row is drawn for the first time
    const frames = await framesOfScrolling(phone, 4, Array(16).fill(-600))
    return [
      {
        what: 'slow frames while scrolling 1,000 health entries, slow phone',
        measured: { median: (100 * frames.filter((ms) => ms > 25).length) / frames.length },
        unit: '%',
        atMost: 5,
      },
      { what: 'a frame of it', measured: spread(frames), unit: 'ms' },
    ]
  } finally {
    await phones.close()
  }
}

/** Three a day for nearly a year. */
const doses = (): TrackForm[] =>
  Array.from({ length: ENTRIES }, (_, i) => ({
    trackTypeKey: 'MEDICAL.MEDICINE',
    beginDt: new Date(Date.now() - (i + 1) * 8 * HOUR),
    medicinez: { 'Vitamin D': { dose: Decimal(1), doseUnitKey: 'ML' } },
    note: `Dose ${i}`,
    tz: 'UTC',
  }))
