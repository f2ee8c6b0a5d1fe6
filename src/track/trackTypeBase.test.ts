import { expect, test } from 'vitest'
import type { Track, TrackForm } from '~/commons/types'
import { layers } from '~/static'
import { uiConfig } from '~/ui/uiConfig'
import { Decimal } from '~/util/decimal'
import { EnumItem } from '~/util/enum'
import { isEqual } from '~/util/value'
import { getImageProps } from './getImageProps'
import { TrackType } from './TrackType'
import { beginEnd, timePartial } from './timePartial'
import { toTrackTypeBase } from './trackTypeBase'

const ui = uiConfig()
const icons = layers('section/sectionicon_diaper')
const { TrackTypeItem, FeedType, PerChild, WatchSupport } = toTrackTypeBase(EnumItem)

class TestType extends WatchSupport(PerChild(FeedType(TrackTypeItem))) {
  override label = 'Solids'
  override readonly colorKey = 'dandelion'
  override readonly nav = '/activity/diaper'
  override icons = icons
  override watchConfig(spec: Parameters<InstanceType<typeof TrackTypeItem>['watchConfig']>[0]) {
    return { ...super.watchConfig(spec), foodz: spec.objKeyz, bottleVolume: spec.dec, moodTypeKeyz: spec.objKeyz }
  }
}
const type = new TestType('FEED.SOLID', { feedTypeKey: 'SOLID' })
const nowDt = new Date('2024-03-05T15:05:00Z')
const track: Track = {
  key: 'k',
  trackTypeKey: 'FEED.SOLID',
  trackGroupKey: 'FEED',
  beginDt: new Date('2024-03-04T10:00:00Z'),
  childKey: 'c1',
  note: 'Fine',
}

test('a window includes its begin and not its end', () => {
  const { beginDt } = track
  expect([type.inDt(track, beginDt), type.inDt(track, new Date(0), beginDt), type.inDt(track, nowDt)]).toEqual([
    true,
    false,
    false,
  ])
})

test.each<[string, Partial<TrackForm>, object | undefined]>([
  ['now', { beginDt: nowDt }, undefined],
  ['later', { beginDt: new Date(+nowDt + 1) }, { beginDt: 'future' }],
  ['no time, photo on its way', { photo: { uploading: true } }, { beginDt: 'required', form: 'photoUpload' }],
  ['failed photo', { beginDt: nowDt, photo: { uploading: true, error: true } }, { photo: 'uploadError' }],
])('form error: %s', (_, form, expected) => {
  expect(type.formError({ trackTypeKey: 'FEED.SOLID', ...form }, nowDt)).toEqual(expected)
})

test('a row says when and what', () => {
  expect(type.toDetail(track, nowDt, ui)).toMatchObject({
    itemTypeLabel: 'Solids',
    label: expect.stringMatching(/^YD 10:00/),
    noteHint: true,
    trackKey: 'k',
  })
  expect(type.toDetail(track, nowDt, ui, { noImage: true, fmtTimeFn: () => 'own' })).toMatchObject({
    getImageProps: undefined,
    label: 'own',
  })
  expect(type.toDetailNotePhoto(track, nowDt, ui)).toMatchObject({
    label: expect.stringMatching(/^Mar 4, 2024/),
    noteHint: false,
  })
})

test('records of another profile are not in the child', () => {
  expect([type.inChild(track, 'c1'), type.inChild(track, 'c2'), type.inChild(undefined, 'c1')]).toEqual([
    true,
    false,
    false,
  ])
  expect(TrackType.byKey.PUMP.inChild(undefined, 'c1')).toBe(true)
})

test('the watch gets plain JSON and gives the same record back', () => {
  const full = {
    ...track,
    bottleVolume: Decimal('2.5'),
    moodTypeKeyz: new Set(['SAD']),
    foodz: { Pea: { preparationKeyz: new Set(['RAW']) }, Apple: true as const },
  }
  const sent = JSON.parse(JSON.stringify(type.toWatchObj(full)))
  expect(sent.beginDt).toBe(+track.beginDt)
  expect(isEqual(type.fromWatchObj(sent), full)).toBe(true)
})

test('icon layers are tinted by the theme, unless the options say otherwise', () => {
  const tints = (options?: object) =>
    getImageProps({ ...icons, colorKey: 'dandelion' }, ui, options).map(
      ({ style }) => (style as { tintColor: string }[])[0]?.tintColor,
    )
  expect(tints()).toEqual([ui.color.whiteSurface, ui.color.dandelion, ui.color.uiGraphicOutline])
  expect(tints({ bgTintColorKey: 'agaveIcon' })[1]).toBe(ui.color.agaveIcon)
  expect(() => getImageProps({}, ui)).toThrow('icons must have {baseIcon, bgIcon, outlineIcon}')
  // handed around as a plain function
  const { getImageProps: loose } = type
  expect(loose(ui)).toHaveLength(3)
})

test('a kind of feeding needs its key', () => {
  expect(() => new TestType('FEED.SOLID')).toThrow('feedTypeKey is required')
})

test.each([
  ['7:5', { hours: 7, minutes: 5 }, '07:05'],
  ['07:30:00', undefined, null],
  ['x:1', undefined, null],
])('time of day %s', (text, time, stored) => {
  expect(timePartial.fromDbObj(text)).toEqual(time)
  expect(timePartial.toDbObj(time)).toBe(stored)
})

test('times of day are limited, and spans need both ends', () => {
  expect(timePartial.toDbObj({ hours: 24.6, minutes: -3 })).toBe('23:00')
  expect(beginEnd.fromDbObj('19:00,7')).toEqual({ begin: { hours: 19, minutes: 0 }, end: undefined })
  expect(beginEnd.fromDbObj('19:00')).toBeUndefined()
  expect(beginEnd.toDbObj({ begin: { hours: 19 }, end: undefined })).toBeNull()
  expect(beginEnd.toDbObj({ begin: { hours: 19 }, end: { hours: 7 } })).toBe('19:00,07:00')
})
