import { expect, test, vi } from 'vitest'
import { withDate } from './dialog/dateTime'
import { alert, applySafeAreaInset, assignStatic, backHandler, type SafeAreaInset } from './index'
import { ask, overlayStore } from './overlay'

test('a dialog gives one answer, however often it is pressed', async () => {
  vi.useFakeTimers()
  let press: (value: string) => void = () => {}
  const answer = ask<string>(
    (give) => {
      press = give
      return null
    },
    (give) => give('closed'),
  )
  press('Delete')
  press('Cancel')
  expect(await answer).toBe('Delete')
  vi.runAllTimers()
  expect(overlayStore.get()).toEqual([])
  vi.useRealTimers()
})

test('the back key closes the dialog on top, one at a time, and never one that only a button may close', async () => {
  const told: string[] = []
  alert('Below', null, [], { onDismiss: () => told.push('below') })
  alert('Above', null, [], { onDismiss: () => told.push('above') })
  backHandler.press()
  await Promise.resolve()
  expect(told).toEqual(['above'])
  backHandler.press()
  await Promise.resolve()
  expect(told).toEqual(['above', 'below'])

  const screen = vi.fn(() => true)
  backHandler.add(screen)
  alert('Wait', null, [], { cancelable: false, onDismiss: () => told.push('wait') })
  expect(backHandler.press()).toBe(true)
  await Promise.resolve()
  expect([told.length, screen.mock.calls.length]).toEqual([2, 0])
})

const insets = { top: 47, right: 1, bottom: 34, left: 2 }
test.each<[SafeAreaInset | undefined, number[]]>([
  [undefined, [47, 1, 34, 2]],
  [false, [0, 0, 0, 0]],
  [{ top: 'clear' }, [47, 0, 0, 0]],
  [{ bottom: 'skip' }, [47, 1, 0, 2]],
  [{ top: true, bottom: false }, [47, 0, 0, 0]],
])('insets left by %j', (setting, expected) => {
  const { top, right, bottom, left } = applySafeAreaInset(insets, setting)
  expect([top, right, bottom, left]).toEqual(expected)
})

test('turning the month wheel keeps the day inside the month, and the time of day', () => {
  expect(withDate(new Date(2024, 0, 31, 14, 35), 2024, 1, 31)).toEqual(new Date(2024, 1, 29, 14, 35))
})

test('a wrapper takes over what a screen declares, not what makes it a component', () => {
  const Screen = Object.assign(() => null, { navigationOptions: { title: 'Diaper' }, displayName: 'Screen' })
  const wrapper = assignStatic(() => null, Screen)
  expect({ ...wrapper }).toMatchObject({ navigationOptions: { title: 'Diaper' }, displayName: 'Screen' })
})
