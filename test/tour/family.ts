/** A family that has something of everything: two babies, a pregnancy, a parent's own days, a timer that runs. */
import type { TrackForm, TrackTypeKey } from '../../src/commons/types'
import { DAY, HOUR } from '../../src/util/date'
import { Decimal } from '../../src/util/decimal'
import { runningSleep, seedFamily, seedNewcomer, seedPregnancy } from '../seed'

const ago = (hours: number) => new Date(Date.now() - hours * HOUR)
const track = (trackTypeKey: TrackTypeKey, hours: number, fields: Partial<TrackForm>): TrackForm => ({
  trackTypeKey,
  beginDt: ago(hours),
  tz: 'UTC',
  ...fields,
})

export type Family = Awaited<ReturnType<typeof seedEverything>>

export async function seedEverything(url: string) {
  const email = 'anna@home.test'
  const newcomer = { name: 'Cleo', email: 'cleo@home.test' }
  await seedNewcomer(url, newcomer)
  const { childKey, familyKey, userKey } = await seedFamily({
    url,
    email,
    days: 200,
    invited: [newcomer],
    sibling: { name: 'Theo', days: 30 },
    caregiver: { name: 'Ben', email: 'ben@home.test', trackz: [runningSleep(23)] },
    more: [
      track('GROW.MILESTONE', 300, { milestoneName: 'Is delighted by peekaboo' }),
      track('MEDICAL.VACCINE', 900, { note: 'A little warm in the evening', vaccinez: { DTaP: {}, HepB: {} } }),
      track('MEDICAL.MEDICINE', 70, { temperature: Decimal('38.4'), temperatureUnitKey: 'C' }),
    ],
  })
  const own = await seedPregnancy({
    url,
    email,
    isSeeded: true,
    dueDate: new Date(Date.now() + 190 * DAY),
    trackz: [
      track('PREGNANCY_NOTE', 3, { note: 'Told my sister today' }),
      track('PREGNANCY_HEALTH', 5, { weight: Decimal('64.5'), weightUnitKey: 'KG' }),
      track('PREGNANCY_APPOINTMENT', -100, { apptType: 'Ultrasound', note: 'Bring the last results' }),
    ],
    postpartum: [2, 7, 26, 31, 50].flatMap((hours) => [
      track('PARENT_DRINK', hours, { drinkVolume: Decimal(8), drinkVolumeUnitKey: 'FLOZ' }),
      track('PARENT_SLEEP', hours + 3, { endDt: ago(hours + 1) }),
      track('PARENT_NOTE', hours * 2, { note: 'We all slept until six.' }),
    ]),
  })
  const invited = [{ name: 'Anna', email }]
  const friends = await seedFamily({ url, name: 'Dora', email: 'dora@home.test', babyName: 'Finn', days: 1, invited })
  return {
    email,
    newcomerEmail: newcomer.email,
    /** Of a family that has invited her. */
    invitingKey: friends.familyKey,
    userKey,
    baby: { childKey, familyKey },
    pregnancy: { childKey: own.childKey, familyKey: own.familyKey },
    parent: { childKey: own.postpartumKey, familyKey: own.familyKey },
  }
}
