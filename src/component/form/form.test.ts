/*
 * Drives a real `FormScreen` with a fake support and a fake navigator that write down what is
 * asked of them, under fake timers. A test opens a screen, sends changes, submits or removals,
 * moves the clock past the delays it depends on, and compares the records with the screen's state.
 * The clock matters: a change is committed in a microtask and stored a frame later, and a slow
 * operation lets the screen be left after three seconds. The last tests need no screen: they cover
 * which field is open and the wording of error codes.
 */
import type { NavigationAction } from '@react-navigation/native'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { alert } from '~/platform/ui'
import { type BeforeRemoveEvent, FormScreen } from './FormScreen'
import { FormSupport } from './FormSupport'
import { clearEditing, EditingHelper, type EditingMap } from './helpers'
import { translateFormError } from './translateFormError'

// No dialog opens; what the user would be told is read from the calls of `alert`.
vi.mock('~/platform/ui/dialog/alert')

type Form = { a?: number; b?: number }
const stored: Form = { a: 1 }

class FakeSupport extends FormSupport<Form> {
  readonly calls: unknown[] = []
  /** By operation: what it fails with. */
  fails: { [name: string]: unknown } = {}
  staysAfterSubmit = false

  /**
   * Writes the call down before anything is awaited, so `calls` keeps the order in which the
   * screen asked. A failure becomes a rejected promise, as from a real operation.
   */
  private run = async <T>(name: string, answer: T, ...args: unknown[]): Promise<T> => {
    this.calls.push([name, ...args])
    if (name in this.fails) throw this.fails[name]
    return answer
  }
  override loadForm = () => this.run('load', stored as Form | null)
  override submitPartial = (form: Form, before: Form) => this.run('partial', true, form, before)
  override save = (form: Form) => this.run('save', null, form)
  override delete = () => this.run('delete', null)
  /**
   * Options are recorded only when given: `['cancel']` alone means that the guard asked, not the
   * form's own button.
   */
  override cancel = (_form: Form, options?: object) => this.run('cancel', null, ...(options ? [options] : []))
  override complete = () => this.staysAfterSubmit
  override dispose = () => void this.calls.push(['dispose'])
}

/**
 * Mounting asks for the record at once, but the answer comes in a later microtask: the screen is
 * still LOADING when this returns. `left` lists each removal that went through.
 */
function open(fs = new FakeSupport()) {
  const left: unknown[] = []
  let guard: (event: BeforeRemoveEvent) => void = () => {}
  /** As the navigator does: asks the guard, and removes the screen unless it is stopped. */
  const remove = (action: NavigationAction) => {
    let prevented = false
    guard({ data: { action }, preventDefault: () => (prevented = true) })
    if (!prevented) left.push(action.type)
  }
  const screen = new FormScreen<Form>(fs, {
    // `beforeRemove` is the one event that a `FormScreen` listens to, so the name can be ignored.
    // The guard stays in place even after `close`.
    addListener: (_, handler) => {
      guard = handler as unknown as typeof guard
      return () => {}
    },
    // it has asked about this action already
    dispatch: (action) => left.push(`again ${(action as NavigationAction).type}`),
    // Goes through the guard like any removal, so a finished submit must have allowed it
    // beforehand.
    goBack: () => remove({ type: 'GO_BACK' }),
  })
  const close = screen.mount()
  const calls = (name: string) => fs.calls.filter((call) => Array.isArray(call) && call[0] === name)
  const status = () => [screen.getState().formStatus.key, screen.getState().formError]
  return { fs, left, remove, screen, close, calls, status }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})
/**
 * Longer than the screen's frame of 16 ms, shorter than its other delays. The async variant also
 * lets promises settle between timers.
 */
const frame = () => vi.advanceTimersByTimeAsync(20)
const silence = () => vi.spyOn(console, 'error').mockImplementation(() => {})

/**
 * On return the record has been read and the checks that follow it have begun.
 */
async function openLoaded(fs?: FakeSupport) {
  const opened = open(fs)
  await frame()
  return opened
}

describe('changes', () => {
  test('those of one event are stored as one, with the form before them; loading and other devices store nothing', async () => {
    const { calls, fs, screen } = await openLoaded()
    expect([calls('partial'), screen.getState().canSave]).toEqual([[], true])

    // Both changes come before any microtask: the first notes `{ a: 1 }` as the form before, and
    // the commit then finds `{ a: 2, b: 3 }`.
    screen.handleChangeForm((form) => ({ ...form, a: 2 }))
    screen.handleChangeForm((form) => ({ ...form, b: 3 }))
    expect(fs.currentForm).toEqual({ a: 2, b: 3 })
    await frame()
    expect(calls('partial')).toEqual([['partial', { a: 2, b: 3 }, { a: 1 }]])

    // An update from outside sets the form without noting one before it, so there is nothing to
    // commit.
    fs.onFormUpdate?.({ a: 5 })
    await frame()
    expect([calls('partial').length, screen.getState().form]).toEqual([1, { a: 5 }])
  })

  test('start and stop within a frame are two', async () => {
    const { calls, screen } = await openLoaded()
    screen.handleChangeForm({ a: 2 })
    // Lets the first change be committed. Without this, the two would merge into one from `{ a: 1
    // }` to `{ a: 3 }`.
    await Promise.resolve()
    screen.handleChangeForm({ a: 3 })
    await frame()
    expect(calls('partial').map((call) => (call as unknown[]).slice(1))).toEqual([
      [{ a: 2 }, { a: 1 }],
      [{ a: 3 }, { a: 2 }],
    ])
  })

  test('one that could not be stored says so', async () => {
    silence()
    const { fs, screen, status } = await openLoaded()
    // A plain error has no field to point to and shows as `unknown`. The status stays LOADED
    // because no submit has failed.
    fs.fails = { partial: new Error('disk full') }
    screen.handleChangeForm({ a: 2 })
    await frame()
    expect(status()).toEqual(['LOADED', { form: 'unknown' }])
  })

  test('a check that took long does not replace the answer of a later one', async () => {
    const fs = new FakeSupport()
    const answers: ((error: { a: string }) => void)[] = []
    fs.formErrorInline = () => new Promise((resolve) => answers.push(resolve))
    const { screen, status } = await openLoaded(fs)
    screen.handleChangeForm({ a: 2 })
    await frame()
    // The check after loading waits for `answers[0]`, the one after the change for `answers[1]`.
    // They are answered in reverse order, and the older one must be dropped.
    answers[1]?.({ a: 'new' })
    answers[0]?.({ a: 'old' })
    await frame()
    expect(status()).toEqual(['LOADED', { a: 'new' }])
  })
})

describe('submits', () => {
  test('Save pressed twice saves once and goes back unasked', async () => {
    const { calls, left, screen } = await openLoaded()
    // The first call sets SUBMITTING before it awaits anything, so the second finds the screen
    // busy and returns.
    await Promise.all([screen.handleSubmitSave(), screen.handleSubmitSave()])
    expect([calls('save').length, calls('cancel').length, left]).toEqual([1, 0, ['GO_BACK']])
  })

  test('a support that leads on itself keeps the screen, which may then be removed', async () => {
    const fs = new FakeSupport()
    fs.staysAfterSubmit = true
    const { calls, left, remove, screen, status } = await openLoaded(fs)
    await screen.handleSubmitSave()
    // Nothing resets the status after a submit that leads on. Its permission to leave is still
    // unused, and the RESET below uses it up without asking `cancel`.
    expect([left, status()[0]]).toEqual([[], 'SUBMITTING'])
    remove({ type: 'RESET' })
    expect([left, calls('cancel')]).toEqual([['RESET'], []])
  })

  // `expected` holds how the promise ended, the status key and the error map; `logged` counts
  // calls of `console.error`. Only a failure without a form error is both logged and thrown on.
  const check = (name: string, failure: unknown, expected: unknown[], logged: number) =>
    test(name, async () => {
      const log = silence()
      const { fs, left, screen, status } = await openLoaded()
      fs.fails = { delete: failure }
      const outcome = await screen.handleSubmitDelete().then(
        () => 'settled',
        () => 'failed',
      )
      expect([outcome, ...status()]).toEqual(expected)
      expect([log.mock.calls.length, left]).toEqual([logged, []])
      // and it can be tried again
      fs.fails = {}
      await screen.handleSubmitDelete()
      expect(left).toEqual(['GO_BACK'])
    })
  const { error } = new FormSupport()
  check('an expected failure shows', error({ a: 'wrong' }), ['settled', 'FAILED', { a: 'wrong' }], 0)
  check('a dismissed question is none', error({}), ['settled', 'LOADED', {}], 0)
  check('any other is logged', new Error('offline'), ['failed', 'FAILED', { form: 'unknown' }], 1)
})

describe('while the record is still being read', () => {
  // The late record has a `b` that nobody enters, which shows that loaded and entered values are
  // merged.
  function openSlowly(seconds: number) {
    const fs = new FakeSupport()
    fs.loadForm = async () => {
      await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
      return { ...stored, b: 2 }
    }
    return open(fs)
  }

  test('Save and Back do nothing yet, and what is entered is kept', async () => {
    const { calls, left, remove, screen } = openSlowly(2)
    screen.handleChangeForm({ a: 7 })
    void screen.handleSubmitSave()
    remove({ type: 'POP' })
    // Two seconds are within the screen's patience, so Back was still stopped. Now the record
    // arrives: only `a` differs from the blank form, which gives `{ a: 7, b: 2 }`.
    await vi.advanceTimersByTimeAsync(2000)
    expect([calls('save'), calls('cancel'), left]).toEqual([[], [], []])
    await screen.handleSubmitSave()
    expect([calls('save'), left]).toEqual([[['save', { a: 7, b: 2 }]], ['GO_BACK']])
  })

  test('nobody has to stay for long, unless something entered would be lost', async () => {
    const [untouched, touched] = [openSlowly(60), openSlowly(60)]
    touched.screen.handleChangeForm({ a: 7 })
    // Past the three seconds after which a screen may be left, long before the record comes.
    await vi.advanceTimersByTimeAsync(5000)
    await untouched.screen.handleSubmitCancel()
    void touched.screen.handleSubmitCancel()
    expect([untouched.left, touched.left]).toEqual([['GO_BACK'], []])
    // Closing disposes once; the load that ends later finds the screen gone and disposes again.
    untouched.close()
    await vi.advanceTimersByTimeAsync(60_000)
    // what it opened to follow the record is closed again
    expect(untouched.calls('dispose').length).toBe(2)
  })
})

describe('the way out', () => {
  test('is closed while saving', async () => {
    const { calls, left, remove, screen } = await openLoaded()
    const saving = screen.handleSubmitSave()
    // A busy screen stops the removal without asking the support.
    remove({ type: 'POP' })
    expect([left, calls('cancel')]).toEqual([[], []])
    await saving
  })

  test.each([
    ['succeeds, and closes nothing more', undefined, []],
    ['fails, and says so', 'disconnectedNetwork', [['Saving didn’t finish', 'Failed to connect to the server']]],
  ])('opens when a save hangs, which later %s', async (_, code, told) => {
    // The mock is shared by both rows, so counting starts anew.
    vi.mocked(alert).mockClear()
    const { close, fs, left, screen } = await openLoaded()
    fs.save = async () => {
      await new Promise((resolve) => setTimeout(resolve, 70_000))
      if (code) throw fs.error({ form: code })
      return null
    }
    void screen.handleSubmitSave()
    await vi.advanceTimersByTimeAsync(5000)
    // Cancel goes back here instead of starting a second submit, since the save is overdue.
    await screen.handleSubmitCancel()
    expect(left).toEqual(['GO_BACK'])
    close()
    // Moves the clock to 75 s, past the end of the save at 70 s. The screen was left, so even a
    // success must not go back again.
    await vi.advanceTimersByTimeAsync(70_000)
    expect([left, vi.mocked(alert).mock.calls]).toEqual([['GO_BACK'], told])
  })

  test('asks the support; two presses go back once', async () => {
    const { calls, left, remove } = await openLoaded()
    remove({ type: 'POP' })
    remove({ type: 'POP' })
    await frame()
    // Each press asks, but only the latest attempt may dispatch.
    expect([calls('cancel'), left]).toEqual([[['cancel'], ['cancel']], ['again POP']])
  })

  test.each([
    ['its own button', (opened: ReturnType<typeof open>) => opened.screen.handleSubmitCancel()],
    ['a gesture', (opened: ReturnType<typeof open>) => opened.remove({ type: 'POP' })],
  ])('%s within the frame of a change has that stored first, and once', async (_way, leave) => {
    const opened = await openLoaded()
    opened.screen.handleChangeForm({ a: 2 })
    // The change has to be committed first: the button stores the waiting changes at once and
    // would find none yet.
    await Promise.resolve()
    void leave(opened)
    // The frame's own timer still fires, but the list has been emptied, hence a single `partial`.
    await frame()
    expect(opened.fs.calls.map((call) => (call as unknown[])[0])).toEqual(['load', 'partial', 'cancel'])
  })

  test('stays closed when the user goes on editing', async () => {
    const { fs, left, remove, status } = await openLoaded()
    // An empty error map means that the user changed his mind, so no error is shown.
    fs.fails = { cancel: fs.error({}) }
    remove({ type: 'POP' })
    await frame()
    expect([left, status()]).toEqual([[], ['LOADED', {}]])
  })

  test('is open when the record could not be loaded, and Save stays off', async () => {
    silence()
    const fs = new FakeSupport()
    fs.fails = { load: new Error('no such record') }
    const { calls, left, remove, screen, status } = await openLoaded(fs)
    // The form takes the change, but its commit is dropped: there is no loaded record to compare
    // it with.
    screen.handleChangeForm({ a: 9 })
    await frame()
    expect([status(), screen.getState().canSave, calls('partial')]).toEqual([
      ['FAILED', { form: 'unknown' }],
      false,
      [],
    ])
    // Neither way asks `cancel`, as a form that was never loaded has nothing to lose.
    remove({ type: 'POP' })
    await screen.handleSubmitCancel()
    expect([left, calls('cancel')]).toEqual([['POP', 'GO_BACK'], []])
  })
})

test('a closed screen stores nothing more', async () => {
  const { calls, close, fs, screen } = await openLoaded()
  screen.handleChangeForm({ a: 2 })
  // The change is still committed after this, but its timer finds the screen unmounted and stores
  // nothing.
  close()
  await frame()
  expect([calls('partial'), calls('dispose').length, fs.onFormUpdate]).toEqual([[], 1, null])
})

describe('the open field', () => {
  // Stands in for a state setter that takes a map or a function of the last one. Only a new map is
  // recorded, so a report that changes nothing leaves no entry.
  function editor(Helper: typeof EditingHelper | typeof EditingHelper.Debounced) {
    const states: EditingMap[] = [{}]
    const helper = new Helper((change) => {
      const last = states.at(-1) as EditingMap
      const next = typeof change === 'function' ? change(last) : change
      if (next !== last) states.push(next)
    })
    return { states, helper, set: (field: string, open: boolean) => helper.onEventFor(field)(open) }
  }

  test('opening one closes the other, whose own report comes too late', () => {
    const { helper, set, states } = editor(EditingHelper)
    set('a', true)
    set('b', true)
    set('a', false)
    expect(states).toEqual([{}, { a: true }, { b: true }])
    clearEditing(states.at(-1), helper)
    expect(states.at(-1)).toEqual({})
  })

  test('between text fields only the last report within 35 ms counts', () => {
    const { set, states } = editor(EditingHelper.Debounced)
    // Replaced by the report for `b` before the 35 ms are over, so it adds no state.
    set('a', false)
    set('b', true)
    vi.advanceTimersByTime(35)
    set('b', false)
    vi.advanceTimersByTime(35)
    expect(states).toEqual([{}, { b: true }, {}])
  })
})

test('error texts', () => {
  expect(translateFormError(null)).toBe(null)
  // A code without a text gives back its key, in which `b#1` counts as `b`. `toEqual` treats an
  // undefined property like an absent one.
  expect(translateFormError({ form: 'noSuchCode', a: undefined, 'b#1': 'noSuchCode' })).toEqual({
    form: 'error.form.noSuchCode',
    'b#1': 'error.b.noSuchCode',
  })
  // The screen falls back to this code for unexpected failures, so it needs real words.
  expect(translateFormError({ form: 'unknown' }).form).not.toBe('error.form.unknown')
  // a screen has its own words, or none
  expect(translateFormError({ password: 'wrong', form: 'serverError' }, 'screen.logIn')).toEqual({
    password: 'The password is not correct',
    form: 'screen.logIn.error.form.serverError',
  })
})
