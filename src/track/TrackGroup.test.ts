/*
 * Checks what the card of a track group shows and where it leads, without a database or a model.
 * `track` makes records that lie some hours before a fixed `nowDt`, and `section` hands them to
 * the group through plain array lookups. Summary cards list single records under a header that may
 * tell of a running timer; rows cards have a row for a measure or a type. The last tests look at
 * the way to the editor and at the drawing in both themes.
 */
import { describe, expect, test } from 'vitest'
import type { Track, TrackGroupKey, TrackTypeKey } from '~/commons/types'
import { uiConfig } from '~/ui/uiConfig'
import { Decimal } from '~/util/decimal'
import { TrackGroup } from './TrackGroup'
import { TrackType } from './TrackType'
import type { SectionOptions } from './types'

const ui = uiConfig()
const nowDt = new Date('2024-03-05T15:00:00Z')
/**
 * The window of the cards begins nine hours before `nowDt`: a record of 10 hours ago began at 5:00
 * and lies before it.
 */
const minDt = new Date('2024-03-05T06:00:00Z')

/**
 * The key is made of type and hours, so `track('FEED.BOTTLE', 3)` is "FEED.BOTTLE3" and begins at
 * 12:00. Two records of one type need different hours, or a key of their own in `fields`, which is
 * spread last and wins.
 */
const track = (trackTypeKey: TrackTypeKey, hoursAgo: number, fields: Partial<Track> = {}): Track => ({
  key: `${trackTypeKey}${hoursAgo}`,
  trackTypeKey,
  trackGroupKey: TrackType.byKey[trackTypeKey].trackGroupKey,
  beginDt: new Date(+nowDt - hoursAgo * 3_600_000),
  ...fields,
})

/** The card of a group over these records, newest first, with the lookups that the summary model gives. */
function section(
  key: TrackGroupKey,
  trackz: Track[],
  options: SectionOptions = {},
  trackTypeKeyz = TrackGroup.byKey[key].trackTypeKeyz,
) {
  // A lookup key is either a track type or the name of a field: "weight" finds any record that has
  // a weight.
  const ofKeyz = (keyz: readonly string[]) =>
    trackz.filter((item) => keyz.some((k) => item.trackTypeKey === k || k in item))
  return TrackGroup.byKey[key].toSection({ [key]: { minDt } }, trackTypeKeyz, nowDt, ui, {
    // The first lookup ignores the window, the second takes only what began before `minDt`, the
    // third what began at or after it. The first two rely on `trackz` being newest first.
    getFirstTrackFn: (_, __, keyz) => ofKeyz(keyz)[0],
    getPrevLastTrackFn: (_, __, keyz) => ofKeyz(keyz).find((item) => item.beginDt < minDt),
    getTrackzFn: (_, __, keyz) => ofKeyz(keyz).filter((item) => item.beginDt >= minDt),
    ...options,
  })
}

describe('summary cards', () => {
  test('a running timer stands first, once, even when it began before the window', () => {
    // In the first round the feed began before the window, so the window's lookup misses it. In
    // the second it began 10 minutes ago and both that lookup and the one for the first record
    // find it, yet it may have only one row.
    const running = track('FEED.BREAST', 10, { breastLeftBeginDt: new Date(+nowDt - 600_000) })
    for (const trackz of [[running], [{ ...running, beginDt: new Date(+nowDt - 600_000) }, track('FEED.BOTTLE', 3)]]) {
      const { timer, itemz, trailing } = section('FEED', trackz)
      expect({ timer, trailing, first: itemz?.[0]?.detail, keyz: itemz?.map((item) => item.trackKey) }).toEqual({
        timer: true,
        trailing: 'Feeding',
        first: 'Timer running',
        keyz: trackz.map((item) => item.key),
      })
    }
  })

  test('a running feed leads the card also behind a later one, unless it was forgotten; another that runs says so', () => {
    // `hoursAgo` places the record in the list, while `beganMinutesAgo` tells how long its timer
    // has been running.
    const running = (hoursAgo: number, beganMinutesAgo = 10) =>
      track('FEED.BREAST', hoursAgo, { breastLeftBeginDt: new Date(+nowDt - beganMinutesAgo * 60_000) })
    const check = (trackz: Track[], expected: object) => {
      const { itemz, timer, trailing } = section('FEED', trackz)
      expect({ rows: itemz?.map(({ detail, trackKey }) => [trackKey, detail]), timer, trailing }).toEqual(expected)
    }
    const [bottle, feed, second, forgotten] = [track('FEED.BOTTLE', 1), running(2), running(3), running(4, 99)]
    const runs = 'Timer running'
    // The feed of 13:00 moves ahead of the bottle of 14:00. The second running one keeps its place
    // by time and only says that it runs.
    check([bottle, feed, second], {
      rows: [
        [feed.key, runs],
        [bottle.key, undefined],
        [second.key, runs],
      ],
      timer: true,
      trailing: 'Feeding',
    })
    // A timer of 99 minutes no longer counts as running, while one of 10 does: the rows stay in
    // order of time and the header speaks of the past.
    check([bottle, forgotten], {
      rows: [
        [bottle.key, undefined],
        [forgotten.key, undefined],
      ],
      timer: false,
      trailing: 'Last feeding',
    })
  })

  test('with entries from before the window only, the header tells of the newest and a link leads to its day', () => {
    // 30 hours before 15:00 is 9:00 on the day before, outside the window, so there is a header
    // but no row.
    const card = section('DIAPER', [track('DIAPER', 30, { diaperTypePee: true })])
    expect(card).toMatchObject({
      sectionType: 'summary',
      itemz: [],
      trailing: 'Last change',
      timer: false,
      lastTotal: 'wet',
    })
    expect(card.navPrevLast).toEqual({ routeName: '/history', params: { selectedDate: '2024-03-04T00:00:00.000Z' } })
    // 6:00 is where the window begins, not the time of the record. This and the midnight above
    // hold with UTC as the local time.
    expect(card.prevHint).toMatch(/^6:00/)
  })

  test('without records or lookups the card invites', () => {
    const card = TrackGroup.byKey.SLEEP.toSection(undefined, ['SLEEP'], nowDt, ui)
    expect(card).toMatchObject({ empty: true, trailing: 'Track a sleep session', itemz: [], prevHint: undefined })
    expect(card).not.toHaveProperty('nextz')
  })

  test('rows have icons only where several types mix', () => {
    const bottle = [track('FEED.BOTTLE', 1)]
    expect(section('FEED', bottle).itemz?.[0]?.getImageProps).toBeDefined()
    // The record is the same; what takes the icon away is that only one type is enabled.
    expect(section('FEED', bottle, {}, ['FEED.BOTTLE']).itemz?.[0]?.getImageProps).toBeUndefined()
  })

  test('reminders stand under the group of their kind, those that are off nowhere', () => {
    const ReminderType: SectionOptions['ReminderType'] = {
      of: ({ type, name }) => ({
        trackGroupKey: type,
        // Undefined stands for a reminder that has nothing to announce, and the card has to leave
        // it out.
        toSummarySectionNext: () =>
          name === 'off'
            ? undefined
            : { body: 'soon', key: name ?? '', navTarget: { routeName: '/activity/reminders' } },
      }),
    }
    const nextz = (reminderz: SectionOptions['reminderz']) =>
      section('FEED', [], { ReminderType, reminderz }).nextz?.map((next) => next.key)
    // Given as B, A and expected as A, B, so the card sorts them. C is of another group and drops
    // out.
    expect(
      nextz({ b: { type: 'FEED', name: 'B' }, a: { type: 'FEED', name: 'A' }, c: { type: 'CUSTOM', name: 'C' } }),
    ).toEqual(['A', 'B'])
    expect(nextz({ a: { type: 'FEED', name: 'off' } })).toEqual([])
  })
})

describe('rows cards', () => {
  // Hands back what it was given, so that the tests see which context the card passes on.
  const paramsFn = (context: object) => ({ ...context })

  test('growth has a row a measure, and "Show All" only for measures', () => {
    const milestone = track('GROW.MILESTONE', 5, { milestoneName: 'Rolls over' })
    const measured = track('GROW', 6, {
      weight: Decimal(5),
      weightUnitKey: 'KG',
      height: Decimal(60),
      heightUnitKey: 'CM',
    })
    const rows = (trackz: Track[]) =>
      section('GROW', trackz, { historyGrowParamsFn: paramsFn, historyGrowMilestoneParamsFn: paramsFn })
    const filled = rows([milestone, measured])
    // Rows of measures are known by their field, the milestone's by its type. No record has a head
    // size, yet its row stays, marked as empty.
    expect(filled.itemz?.map((item) => [item.fieldKey ?? item.trackTypeKey, Boolean(item.isEmpty)])).toEqual([
      ['weight', false],
      ['height', false],
      ['headSize', true],
      ['GROW.MILESTONE', false],
    ])
    expect([filled.hasMore, rows([milestone]).hasMore]).toEqual([true, false])
    expect(filled.getNavParams?.({ childKey: 'c1', fieldKey: 'weight' })).toEqual({
      childKey: 'c1',
      childz: undefined,
      fieldKey: 'weight',
    })
  })

  test('a lone empty row takes the form of a header where the group asks for it', () => {
    expect(section('ALBUM', [])).toMatchObject({
      hasMore: false,
      itemz: [{ isEmpty: true, empty: true, trailing: 'Track memorable moments' }],
    })
    // This row is alone and empty too, but its group doesn't ask for the form of a header.
    expect(section('MEDICAL', [], {}, ['MEDICAL.VACCINE']).itemz?.[0]).not.toHaveProperty('empty')
    const filled = section('ALBUM', [track('ALBUM', 1, { albumName: 'First smile' })])
    expect(filled).toMatchObject({
      hasMore: true,
      itemNavToSection: false,
      nav: '/history/album',
      itemz: [{ label: 'First smile' }],
    })
  })

  test('the history opens at the pressed row, or at the first enabled type', () => {
    const { getNavParams } = section('MEDICAL', [], { historyMedicalParamsFn: paramsFn }, ['MEDICAL.VACCINE'])
    expect(getNavParams?.({ childKey: 'c1' })).toMatchObject({
      trackGroupKey: 'MEDICAL',
      trackTypeKey: 'MEDICAL.VACCINE',
    })
    // The pressed row wins, even with a type that isn't among the enabled ones.
    expect(getNavParams?.({ trackTypeKey: 'MEDICAL.MEDICINE' })).toMatchObject({ trackTypeKey: 'MEDICAL.MEDICINE' })
  })
})

test('adding leads to the editor, or to the choice of a type', () => {
  expect(TrackGroup.byKey.DIAPER.getNavTarget({ childKey: 'c1', familyKey: 'f1' })).toEqual({
    routeName: '/activity/diaper',
    params: { childKey: 'c1', familyKey: 'f1', track: undefined, trackKey: undefined },
  })
  // Feeding has several types, so one has to be chosen before an editor can open.
  expect(TrackGroup.byKey.FEED.getNavTarget({ childKey: 'c1', familyKey: 'f1' }).routeName).toBe(
    '/select/trackTypeForGroup',
  )
})

test('every type and group can be drawn in both themes', () => {
  for (const theme of [ui.std, ui.dark]) {
    for (const item of [...TrackType.all, ...TrackGroup.all]) {
      for (const layer of item.getImageProps(theme))
        expect([item.key, layer.style]).toEqual([item.key, [{ tintColor: expect.any(String) }, undefined, undefined]])
      // The key stands on both sides so that a failure names the type or group whose colour the
      // theme lacks.
      expect([item.key, theme.color[item.colorKey]]).toEqual([item.key, expect.any(String)])
    }
  }
})
