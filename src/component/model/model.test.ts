import { describe, expect, test } from 'vitest'
import type { ListedChild } from '~/model/childType'
import { addDuration, MINUTE, type TimePartial } from '~/util/date'
import { getNightBeginEnd, isEqualNightBeginEnd, isOtherSummary, mergeNightBeginEnd, selectChildKey } from './index'

/** "19-07" or "01-00:59". */
const night = (text: string) => {
  const [begin, end] = text.split('-').map((time): TimePartial => {
    const [hours, minutes] = time.split(':').map(Number)
    return { hours: hours ?? 0, ...(minutes !== undefined && { minutes }) }
  })
  return { begin, end }
}
const profile = (key: string, more: Partial<ListedChild> = {}): ListedChild =>
  ({ key, childTypeKey: 'CHILD', name: key, familyKey: 'f', familyName: '', index: 0, ...more }) as ListedChild

describe('the night that covers all babies', () => {
  const check = (nights: string[], merged: string | null) =>
    test(`${nights.join(' + ') || 'none'}`, () => {
      const childz = nights.map((text) => profile(text, { nightBeginEnd: night(text) }))
      const result = mergeNightBeginEnd({ childz, localConfig: null })
      expect(merged === null ? result === null : isEqualNightBeginEnd(result, night(merged))).toBe(true)
    })
  check(['19-07', '20-06:30'], '19-07')
  check(['18-06', '21-08'], '18-08')
  check(['01-05', '19-07'], '01-00:59')
  check(['19-19'], '19-18:59')
  check(['00-00'], '00-23:59')
  check([], null)

  test('a parent has no say', () =>
    expect(mergeNightBeginEnd({ childz: [profile('a', { childTypeKey: 'PARENT' })] })).toBeNull())
})

test('whose night counts', () => {
  const childz = [
    profile('own', { nightBeginEnd: night('20-06') }),
    profile('baby'),
    profile('parent', { childTypeKey: 'PARENT' }),
  ]
  const of = (childKey: string, localConfig = {}) => getNightBeginEnd({ childKey, childz, localConfig })
  const common = { nightBeginEnd: night('21-05') }
  expect([of('own', common), of('baby', common), of('parent', common), of('gone', common), of('baby')]).toEqual([
    night('20-06'),
    common.nightBeginEnd,
    night('18-06'),
    common.nightBeginEnd,
    undefined,
  ])
})

test('a night with only one end takes the usual other one', () => {
  const child = profile('baby', { nightBeginEnd: { begin: { hours: 20 }, end: undefined } })
  expect(getNightBeginEnd({ child })).toEqual({ begin: { hours: 20 }, end: { hours: 7 } })
})

describe('the selected profile', () => {
  const anna = profile('anna', { childTypeKey: 'PARENT' })
  const due = profile('due', { childTypeKey: 'PREGNANCY' })
  const mia = profile('mia')
  const check = (
    what: string,
    childz: ListedChild[] | null,
    stored: string | null,
    baby: string | null,
    pregnancy: string | null,
  ) =>
    test(what, () =>
      expect([
        selectChildKey(childz, stored, 'ChildScreen'),
        selectChildKey(childz, stored, 'PregnancyScreen'),
      ]).toEqual([baby, pregnancy]),
    )
  check('nothing chosen: the baby, though the mother stands first', [anna, due, mia], null, 'mia', 'due')
  check('no baby yet', [anna, due], null, 'anna', 'due')
  check('the chosen one', [anna, mia], 'anna', 'anna', 'anna')
  check('the chosen one has gone', [anna, mia], 'zoe', 'mia', null)
  check('the list is still on its way', null, 'zoe', 'zoe', 'zoe')
})

test('a summary is asked for again when it begins anew or the phone slept', () => {
  const at = (nowDt: Date, more = {}) => ({ childKey: 'mia', childz: [profile('mia')], nowDt, ...more })
  const noon = new Date(2026, 2, 10, 12, 0, 30)
  const isOther = (minutes: number, more = {}) =>
    isOtherSummary(at(addDuration(noon, minutes * MINUTE), more), at(noon))
  expect([isOther(0), isOther(1), isOther(2), isOther(-2)]).toEqual([false, false, true, true])
  const evening = new Date(2026, 2, 10, 18, 59)
  expect(isOtherSummary(at(addDuration(evening, MINUTE)), at(evening))).toBe(true)
})
