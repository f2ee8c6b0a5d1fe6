/*
 * Checks when the app may ask for a rating, and that the stored counters add up. The table varies
 * one keen user against a fixed time and app version 7. The second test drives the model itself,
 * whose recorders return nothing to await, so it polls until the storage shows the result.
 */
import { expect, test, vi } from 'vitest'
import { DAY } from '~/util/date'
import { type RateAppConfig, RateAppConfigModel, shouldEnableRateAppPrompt } from './rateApp'

const now = 100 * DAY
/**
 * Just past every limit: 25 saves, 15 opens and ten days plus one millisecond. One less of any of
 * them turns the answer to false.
 */
const keen: RateAppConfig = { trackCount: 25, appOpenCount: 15, appOpenBeginDt: now - 10 * DAY - 1 }

test.each<[string, RateAppConfig | null, boolean]>([
  ['somebody who uses it a lot', keen, true],
  ['nothing counted yet', null, false],
  ['too few saves', { ...keen, trackCount: 24 }, false],
  ['too few opens', { ...keen, appOpenCount: 14 }, false],
  ['exactly ten days', { ...keen, appOpenBeginDt: now - 10 * DAY }, false],
  ['asked already and showing', { ...keen, promptVisible: true }, false],
  ['rated', { ...keen, lastPromptRated: true, lastPromptDt: 0, lastPromptVersionCode: 1 }, false],
  [
    'dismissed long ago, in an older version',
    { ...keen, lastPromptRated: false, lastPromptDt: now - 46 * DAY, lastPromptVersionCode: '6' },
    true,
  ],
  [
    'dismissed in this version',
    { ...keen, lastPromptRated: false, lastPromptDt: now - 46 * DAY, lastPromptVersionCode: '7' },
    false,
  ],
  [
    'dismissed lately',
    { ...keen, lastPromptRated: false, lastPromptDt: now - 45 * DAY, lastPromptVersionCode: 6 },
    false,
  ],
])('%s', (_, config, expected) => expect(shouldEnableRateAppPrompt(config, now, 7)).toBe(expected))

test('two saves in a row count twice, and a log-out starts anew', async () => {
  const model = new RateAppConfigModel()
  model.recordTrackSave()
  // A second instance, without waiting for the first: the count of 2 shows that neither change
  // overwrites the other.
  new RateAppConfigModel().recordTrackSave()
  model.cancelPrompt()
  await vi.waitFor(async () => expect(await model.get()).toMatchObject({ trackCount: 2, lastPromptRated: false }))
  // Takes the counters away but keeps the last answer, so the four fields written by
  // `cancelPrompt` remain.
  model.recordLogOut()
  await vi.waitFor(async () =>
    expect(Object.keys(await model.get()).sort()).toEqual([
      'lastPromptDt',
      'lastPromptRated',
      'lastPromptVersionCode',
      'promptVisible',
    ]),
  )
})
