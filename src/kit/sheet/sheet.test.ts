/*
 * Checks two kinds of helper on plain data, without drawing anything: `setWith`, and the functions
 * that build shortcut items. The shortcut cases share one family and vary the child, the kind of
 * record and the number of children to choose from.
 */
import { expect, test } from 'vitest'
import { TrackType } from '~/track'
import { TrackGroup } from '~/track/TrackGroup'
import { setWith } from './setWith'
import { toEditorItem, toTrackGroupItem } from './shortcutItems'

test('a set changes only when its keys do', () => {
  // Shared by all the cases, which also proves that `setWith` leaves its input alone: had adding
  // 'b' changed this set, removing 'a' at the end would not give an empty one.
  const set = new Set(['a'])
  // `toBe` compares identity, not content: an unchanged set has to come back as the same object.
  expect(setWith(set, 'a', true)).toBe(set)
  expect(setWith(set, 'b', false)).toBe(set)
  expect(setWith(null, 'a', false)).toBeNull()
  expect(setWith(null, 'a', true)).toEqual(set)
  expect(setWith(set, 'b', true)).toEqual(new Set(['a', 'b']))
  expect(setWith(set, 'a', false)).toEqual(new Set())
})

const mia = { key: 'mia', name: 'Mia', childTypeKey: 'CHILD' } as const
const bump = { key: 'bump', name: 'Bump', childTypeKey: 'PREGNANCY' } as const
const family = { familyKey: 'family1', childz: [mia, bump] }

test('shortcuts say what they open, and for whom when there is a choice', () => {
  const trackType = TrackType.byKey.DIAPER
  // With a `trackKey` the item edits; the next case has none and adds.
  expect(toEditorItem({ ...family, childKey: 'mia', trackType, trackKey: 't1', timer: true })).toMatchObject({
    type: 'edit_DIAPER',
    title: 'Edit Diaper',
    iconType: 'time',
    subtitle: 'for Mia',
    userInfo: { navTarget: { routeName: '/activity/diaper', params: { childKey: 'mia', trackKey: 't1' } } },
  })
  // A single child leaves no choice, so the subtitle is absent although `childKey` is given.
  const alone = { familyKey: 'family1', childz: [mia], childKey: 'mia' }
  expect(toEditorItem({ ...alone, trackType })).toMatchObject({
    title: 'Add Diaper',
    iconType: undefined,
    subtitle: undefined,
  })
  // pumping is the family's
  expect(toEditorItem({ ...family, childKey: 'mia', trackType: TrackType.byKey.PUMP }).subtitle).toBeUndefined()

  const feeds = toTrackGroupItem({ ...family, childKey: 'mia', trackGroup: TrackGroup.byKey.FEED })
  expect(feeds).toMatchObject({
    type: 'add_FEED',
    title: 'Add Feed',
    subtitle: 'for Mia',
    userInfo: { navTarget: { routeName: '/select/trackTypeForGroup' } },
  })
  const health = TrackGroup.byKey.PREGNANCY_HEALTH
  expect(toTrackGroupItem({ ...family, childKey: 'bump', trackGroup: health }).subtitle).toBe('for Bump (pregnancy)')
})
