/*
 * Checks the profile helpers without drawing a component: switching between profiles, counting
 * timers, and the small functions for colours, badge texts and track order. The model and
 * navigation are replaced by mocks or cast literals that hold just what the functions read.
 */
import { expect, test, vi } from 'vitest'
import type { Track } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { ChildzLastTrackz } from '~/model/familyModel/read/lastTrack'
import type { RootModel } from '~/model/rootModel/RootModel'
import { uiConfig } from '~/ui/uiConfig'
import { sortTrackTypeKeyz } from '../detail'
import { childAvatarTintColorKey } from './AvatarImage'
import { toBadgeText } from './HeaderButtons'
import { switchChild } from './switchChild'
import { countRunningTimers } from './TabBadges'

const childz = [
  { key: 'mia', familyKey: 'f1', childTypeKey: 'CHILD' },
  { key: 'anna', familyKey: 'self', childTypeKey: 'PARENT' },
  { key: 'bump', familyKey: 'self', childTypeKey: 'PREGNANCY' },
] as ListedChild[]

test('another profile is selected; the tabs change only with its kind', () => {
  // Without a host, navigate must not have been called. The options are compared with {} although
  // switchChild passes a source key, because toEqual ignores undefined properties.
  const check = (from: string | null, to: string, host?: string) => {
    const [selectChild, navigate] = [vi.fn(), vi.fn()]
    const user = { selectChild }
    switchChild({ childz, from, navigation: { navigate }, rootModel: { user: () => user } as unknown as RootModel, to })
    const target = childz.find(({ key }) => key === to)
    expect(selectChild.mock.calls).toEqual(target ? [[target, {}]] : [])
    expect(navigate.mock.calls).toEqual(host ? [[host, { childKey: to, familyKey: target?.familyKey }]] : [])
  }
  // CHILD and PARENT lead to the same screen, so the profile is selected without navigating.
  check('mia', 'anna')
  check('mia', 'bump', '/pregnancy')
  check('bump', 'mia', '/main/tracker')
  // With no previous profile there is nothing to compare, so it navigates.
  check(null, 'mia', '/main/tracker')
  // An unknown key neither selects nor navigates.
  check('mia', 'gone')
})

test('a timer counts for as long as it is the latest of its card, a family’s once', () => {
  const running = (key: string, trackTypeKey: string) => ({ key, trackTypeKey, breastLeftBeginDt: new Date() }) as Track
  const pump = running('p', 'PUMP')
  // No profile has the key ben, so his timers are counted without a child to look up.
  const count = (mia: object, ben: object, configz: Parameters<typeof countRunningTimers>[1] = {}) =>
    countRunningTimers(
      {
        childzLastTrackz: { mia: { familyKey: 'f1', ...mia }, ben: { familyKey: 'f1', ...ben } },
      } as unknown as ChildzLastTrackz,
      configz,
      childz,
    )
  // Keys a, b and the shared p make three.
  expect(
    count({ FEED: running('a', 'FEED.BREAST'), PUMP: pump }, { FEED: running('b', 'FEED.BREAST'), PUMP: pump }),
  ).toBe(3)
  expect(count({ FEED: { key: 'c', trackTypeKey: 'FEED.BOTTLE' } }, {})).toBe(0)
  // The pump still runs, but the family's groups list SLEEP alone.
  expect(count({ PUMP: pump }, {}, { f1: { trackTypeKeyz: ['SLEEP'], trackGroupKeyz: ['SLEEP'] } })).toBe(0)
})

test('colours, badges and the place of combined feeds', () => {
  expect([5, undefined, 7].map((index) => childAvatarTintColorKey(index))).toEqual([
    'profileGreen',
    'profileBlue',
    'profilePink',
  ])
  // The list turns a key into its index: b is 1, and x, which is absent, gets the colour of
  // undefined.
  expect(['b', 'x'].map((each) => childAvatarTintColorKey(each, ['a', 'b']))).toEqual(['profileGreen', 'profileBlue'])
  expect([9, 10, 'new'].map((badge) => toBadgeText(badge, uiConfig.std))).toEqual(['9', '✱', 'new'])
  expect(sortTrackTypeKeyz(['FEED.BREAST', 'PUMP', 'DIAPER', 'FEED.COMBO'])).toEqual([
    'FEED.BREAST',
    'FEED.COMBO',
    'PUMP',
    'DIAPER',
  ])
  // Without FEED.BREAST to follow, the combined feed stays where it was.
  expect(sortTrackTypeKeyz(['PUMP', 'FEED.COMBO'])).toEqual(['PUMP', 'FEED.COMBO'])
})
