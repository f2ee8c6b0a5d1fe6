/** A family whose profiles give the growth charts and the lists something to show: a year, a little, and nothing. */
import type { TrackForm, TrackTypeKey } from '../src/commons/types'
import { addDays, beginOfDay, toIsoDate } from '../src/util/date'
import { Decimal } from '../src/util/decimal'
import { seedFamily } from './seed'

const daysAgo = (days: number) => beginOfDay(addDays(new Date(), -days))
const track = (trackTypeKey: TrackTypeKey, days: number, fields: Partial<TrackForm>) =>
  ({ trackTypeKey, beginDt: daysAgo(days), tz: 'UTC', ...fields }) as TrackForm
const weighed = (days: number, pounds: string, note?: string) =>
  track('GROW', days, { note, weight: Decimal(pounds), weightUnitKey: 'LB' })
const baby = (name: string, fields: object) => ({ type: 'CHILD', name, ...fields })
const born = (days: number) => toIsoDate(daysAgo(days))

/** Mia is 345 days old, and has been weighed every 30. */
export const seedGrowthFamily = (url: string) =>
  seedFamily({
    url,
    email: 'anna@home.test',
    days: 345,
    more: [
      track('GROW.MILESTONE', 40, { milestoneName: 'Is delighted by peekaboo' }),
      track('GROW.MILESTONE', 120, { milestoneName: 'Is delighted by peekaboo' }),
      track('MEDICAL.VACCINE', 280, { note: 'A little warm in the evening', vaccinez: { DTaP: {}, HepB: {}, RV: {} } }),
      track('MEDICAL.VACCINE', 340, {}),
      track('MEDICAL.MEDICINE', 3, { temperature: Decimal('38.4'), temperatureUnitKey: 'C' }),
      track('ALBUM', 9, { albumName: 'First steps', photo: { uri: 'kuvi.photo.track:../secret' } }),
    ],
    profiles: {
      early: {
        stored: baby('Theo', { birthDate: born(100), birthDateAdjusted: born(40), gender: 'MALE' }),
        trackz: [weighed(100, '3.5'), weighed(70, '5.25'), weighed(40, '7.375'), weighed(5, '10.5', 'At the clinic')],
      },
      noSex: { stored: baby('Robin', { birthDate: born(3) }), trackz: [weighed(3, '7.25')] },
      noBirth: { stored: baby('Sam', { gender: 'MALE' }) },
      toddler: { stored: baby('Zoe', { birthDate: born(800), gender: 'FEMALE' }) },
      parent: {
        stored: { type: 'PARENT', name: 'Anna' },
        trackz: [track('PARENT_NOTE', 2, { note: 'We all slept until six. I had forgotten how that feels.' })],
      },
    },
  })
