/*
 * Checks the rules of the track configuration form on plain values: how it is turned into a stored
 * change and back, which switches may go off, and how early input is merged with the loaded form.
 * Nothing is rendered, and the one model that is needed is a stub.
 */
import { expect, test } from 'vitest'
import type { RootModel } from '~/model/rootModel/RootModel'
import { TrackGroupConfig, TrackTypeConfig } from '~/model/userConfigTrack'
import { FamilyTrackConfigFormSupport } from './FamilyTrackConfigFormSupport'
import { type TrackConfigForm, toConfigChange, toForm, withSwitched } from './trackConfigForm'

/**
 * Flips the keys one after the other, so a key given twice ends as it began.
 */
const switchAll = (form: TrackConfigForm, ...keys: string[]) => keys.reduce(withSwitched, form)
/**
 * Gives undefined for a key without a row, which fails both toBe(true) and toBe(false).
 */
const isOn = ({ enabled }: TrackConfigForm, wanted: string) => enabled.find(({ key }) => key === wanted)?.value

test('cards are saved in their order, each with its types in theirs', () => {
  const form = toForm('CHILD')
  const moved = {
    ...switchAll(form, 'FEED.COMBO', 'FEED_BOTTLE_bottleTypeFormula'),
    order: ['SLEEP', ...form.order.filter((key) => key !== 'SLEEP')],
  }
  const change = toConfigChange(moved as TrackConfigForm)
  // SLEEP comes first because its card was moved. FEED.COMBO is off but still listed, with false,
  // so it keeps its place.
  expect(TrackTypeConfig.toDbObj(change.trackTypeConfig).track2).toMatch(
    /^\[\["SLEEP",true\],\["FEED\.BREAST",true\],\["FEED\.BOTTLE",true\],\["FEED\.SOLID",true\],\["FEED\.COMBO",false\],\["PUMP",true\],/,
  )
  expect(change).toMatchObject({ FEED_BOTTLE_bottleTypeBreastMilk: true, FEED_BOTTLE_bottleTypeFormula: false })

  const trackTypeConfig = change.trackTypeConfig ?? []
  // The change is passed twice: its types as the stored choice, and the whole of it as `own`, from
  // which the switches below the types are read.
  const again = toForm(
    'CHILD',
    { trackTypeConfig, trackGroupConfig: TrackGroupConfig.fromTrackTypeConfig(trackTypeConfig) },
    change,
  )
  expect(again.order).toEqual(moved.order)
  expect(toConfigChange(again)).toEqual(change)
})

test('the last type that is on stays on; the switches below a type are free', () => {
  const form = toForm('CHILD')
  const [last = '', ...others] = form.enabled.flatMap(({ trackTypeKey }) => trackTypeKey ?? [])
  // All types but the first are off now. Switching that one too must return the form unchanged,
  // whereas the bottle switch has no `trackTypeKey` and isn't counted.
  const alone = switchAll(form, ...others)
  expect(isOn(withSwitched(alone, last), last)).toBe(true)
  expect(isOn(withSwitched(alone, 'FEED_BOTTLE_bottleTypeFormula'), 'FEED_BOTTLE_bottleTypeFormula')).toBe(false)
})

test('a parent’s own profile has cards of its own, and no bottles', () => {
  const form = toForm('PARENT')
  expect(form.enabled.map(({ label }) => label).join()).toBe('Hydration,Nutrition,Health,Mood,Journal,Routines,Sleep')
  expect(Object.keys(toConfigChange(form))).toEqual(['trackTypeConfig'])
  expect(toForm(undefined)).toEqual({ enabled: [], order: [] })
})

test('what is switched before the stored choice has been read changes nothing else', () => {
  // An empty family is enough: the constructor only asserts that there is one, and the two methods
  // called here read nothing from it.
  const rootModel = { user: () => ({ family: () => ({}) }) } as unknown as RootModel
  const support = new FamilyTrackConfigFormSupport({ childKey: 'mia', childz: null, familyKey: 'f', rootModel })
  const shown = support.createEmptyForm()
  const stored = { ...switchAll(shown, 'PUMP', 'DIAPER'), order: shown.order.toReversed() }
  // PUMP is already off in the stored form, so it isn't flipped back on; SLEEP is switched off.
  // The order wasn't touched, so the stored, reversed one stays.
  const form = support.withEntered(stored, switchAll(shown, 'SLEEP', 'PUMP'), shown)
  expect(form).toEqual(switchAll(stored, 'SLEEP'))
})
