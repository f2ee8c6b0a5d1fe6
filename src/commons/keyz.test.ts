import { expect, test } from 'vitest'
import {
  allTrackGroupKeyz,
  allTrackTypeKeyz,
  dbObjTypeToTtKeyz,
  fromUserConfigTrack,
  tgKeyzToTtKeyz,
  toUserConfigTrack,
  ttKeyToTgKey,
} from './keyz'

test("the user's order of types is kept, each once", () => {
  expect(fromUserConfigTrack('  SLEEP FEED.BOTTLE\tSLEEP FEED')).toEqual({
    trackTypeKeyz: ['SLEEP', 'FEED.BOTTLE'],
    trackGroupKeyz: ['SLEEP', 'FEED'],
  })
  expect(fromUserConfigTrack('GROW.MILESTONE FEED.SOLID GROW').trackGroupKeyz).toEqual(['GROW', 'FEED'])
  expect(toUserConfigTrack(['MEDICAL.TEMPERATURE', 'MEDICAL.MEDICINE', 'MEDICAL.VACCINE', 'MEDICAL.MEDICINE'])).toBe(
    'MEDICAL.MEDICINE MEDICAL.VACCINE',
  )
})

test('a list without any known type enables all, as a list of its own', () => {
  const { trackTypeKeyz, trackGroupKeyz } = fromUserConfigTrack('FEED')
  expect(trackTypeKeyz).toEqual(allTrackTypeKeyz)
  expect(trackGroupKeyz).toEqual(allTrackGroupKeyz)
  const last = trackTypeKeyz.pop()
  expect(allTrackTypeKeyz).toContain(last)
})

test('groups, types and stored types', () => {
  expect(tgKeyzToTtKeyz(['GROW', 'FEED', 'FEED', 'constructor'])).toEqual([
    'GROW',
    'GROW.MILESTONE',
    'FEED.BOTTLE',
    'FEED.BREAST',
    'FEED.SOLID',
    'FEED.COMBO',
  ])
  expect(dbObjTypeToTtKeyz('FEED')).toEqual(['FEED.BREAST', 'FEED.BOTTLE', 'FEED.SOLID', 'FEED.COMBO'])
  expect(dbObjTypeToTtKeyz('MEDICAL.TEMPERATURE')).toEqual(['MEDICAL.MEDICINE'])
  expect(dbObjTypeToTtKeyz('FEED.BOTTLE')).toBeUndefined()
  expect(ttKeyToTgKey('MEDICAL.TEMPERATURE')).toBeUndefined()
})
