/** All short sequences of presses and typing in the sheet of a breastfeed: what closing it doesn't ask about is stored as it was shown. */
import { AsyncLocalStorage } from 'node:async_hooks'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { StopwatchChange } from '~/component'
import { stopwatchElapsed } from '~/component/time/timer'
import type { EditorForm } from '~/kit/editor'
import { closeEditors, openEditor } from '~/kit/editor/testing/openEditor'
import { isRunning } from '~/kit/timer/TimerSupport'
import { type BackEnd, type FamilyPhone, openCouple } from '~/model/testKit'
import { wait } from '~/util/async'
import { now } from '~/util/clock'
import { MINUTE } from '~/util/date'
import { isEqual, pick } from '~/util/value'
import { type BreastSide, computeStopwatchSideUpdate, sides } from './feed/breast'
import { FeedBreastSupport } from './feed/feedSupports'

/** Of the sequence that is being closed; the user always agrees. */
const asked = vi.hoisted(() => ({ by: undefined as AsyncLocalStorage<string[]> | undefined }))
asked.by = new AsyncLocalStorage()
vi.mock('~/kit/sheet/askToConfirm', () => ({
  askToConfirm: async ({ title }: { title: string }) => asked.by?.getStore()?.push(title),
}))

let backEnd: BackEnd
let anna: FamilyPhone
beforeAll(async () => {
  ;({ backEnd, anna } = await openCouple())
})
afterAll(async () => {
  closeEditors()
  await anna.dao.close()
  await backEnd.end()
})

type Sheet = Awaited<ReturnType<typeof openEditor>>
const change = (sheet: Sheet, side: BreastSide, change: StopwatchChange) =>
  sheet.change(computeStopwatchSideUpdate({ change, form: sheet.form(), nowDt: now(), side }))
const press = (side: BreastSide) => (sheet: Sheet) => {
  const { [side.beginDtKey]: beginDt, [side.durationKey]: before } = sheet.form()
  const duration = stopwatchElapsed({ beginDt, duration: before, editableHours: false, nowDt: now() })
  change(sheet, side, beginDt ? { beginDt: null, duration, isStop: true } : { beginDt: now(), duration, isStart: true })
}
const type = (side: BreastSide, minutes: number) => (sheet: Sheet) => {
  // the digits of a side that runs take no keys
  if (!sheet.form()[side.beginDtKey]) change(sheet, side, { beginDt: null, duration: minutes * MINUTE })
}
const [left, right] = sides
const steps: Record<string, (sheet: Sheet) => void> = {
  Left: press(left),
  Right: press(right),
  'Left 12': type(left, 12),
  'Right 7': type(right, 7),
  'Left 0': type(left, 0),
  note: (sheet) => sheet.change({ note: 'sleepy' }),
}
const names = Object.keys(steps)
const sequences = names.flatMap((a) => names.flatMap((b) => names.map((c) => [a, b, c])))

const fields = [
  'beginDt',
  'note',
  ...sides.flatMap(({ beginDtKey, durationKey }) => [beginDtKey, durationKey]),
] as const
const shownIn = (form: EditorForm | null) => form && pick(form, fields)

test.each([0, 8, 20])('closing %i ms after the last press asks just when something would be lost', async (patience) => {
  const outcomes = sequences.map(async (sequence) => {
    const sheet = await openEditor(anna, 'FEED.BREAST', {}, new FeedBreastSupport())
    let pressed = sheet.form()
    for (const [at, name] of sequence.entries()) {
      if (at > 0) await wait(20)
      steps[name]?.(sheet)
      if (name === 'Left' || name === 'Right') pressed = sheet.form()
    }
    const shown = sheet.form()
    await wait(patience)
    const questions: string[] = []
    await asked.by?.run(questions, sheet.close)
    const { trackKey } = sheet.params
    const stored = trackKey ? await anna.track(trackKey).get() : null
    const waits = sequence.includes('note') || (!isRunning(shown) && !isEqual(shownIn(shown), shownIn(pressed)))
    const isAsRight = questions.length === Number(waits) && isEqual(shownIn(stored), shownIn(shown)) === !waits
    return isAsRight
      ? []
      : [{ sequence: sequence.join(', '), questions, shown: shownIn(shown), stored: shownIn(stored) }]
  })
  expect((await Promise.all(outcomes)).flat()).toEqual([])
})
