import type { ComponentProps, ReactElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { describe, expect, test } from 'vitest'
import { uiConfig } from '~/ui/uiConfig'
import { safeKey } from '~/util/dbKey'
import { buttonStyles } from './basic/Button'
import { fitBox } from './display/FillAspectRatio'
import { InstreamzPendingDot } from './display/InstreamzPendingDot'
import { flattenImageProps } from './display/MultiImage'
import { BottomEditingField, LabeledRow, NavigateEditingField } from './index'
import { RootModelContext } from './model/rootModel'
import { shownTitle } from './nav/HeaderLeftButton'
import { headerRouteNameTestID } from './nav/testID'
import { pickParams } from './nav/withNavParamsToProps'
import { type NavigationOptions, wrapNavigationOptions } from './nav/wrapNavigationOptions'

describe('the right side of a field', () => {
  const text = (element: ReactElement) => renderToStaticMarkup(element).replace(/<[^>]*>/g, '')
  const check = (name: string, props: ComponentProps<typeof BottomEditingField>, shown: string) =>
    test(name, () => expect(text(<BottomEditingField {...props} />)).toBe(shown))
  check('a value', { value: '12m' }, '12m')
  check('zero is a value', { value: 0 }, '0')
  check('an empty text is a value', { value: '' }, '')
  check('no value', { value: null }, 'Add')
  check('no value, empty label', { emptyLabel: '' }, 'Add')
  check('no value, own label', { emptyLabel: 'Select' }, 'Select')
  check('no value, no label', { emptyLabel: null }, '')
  check('open', { value: '12m', editing: true }, 'Done')

  test('an error text takes the place of the second line, a mere mark does not', () => {
    const row = (error: string | boolean) => text(<LabeledRow error={error} info="Total" label="Amount" />)
    expect([row('Required'), row(true), row('')]).toEqual(['AmountRequired', 'AmountTotal', 'AmountTotal'])
  })
  test('a field that leads nowhere is no button', () => {
    const isButton = (onPress?: () => void) =>
      renderToStaticMarkup(<NavigateEditingField label="Brand" onPress={onPress} />).includes('role="button"')
    expect([isButton(() => {}), isButton()]).toEqual([true, false])
  })
})

test('a button’s style fills in what the caller leaves open', () => {
  const { color, std } = uiConfig()
  const look = (secondary: boolean, style?: object) => {
    const { backgroundColor, borderColor, borderWidth, color, touchBorderless, rest } = buttonStyles(
      uiConfig(),
      secondary,
      style as never,
    )
    return [backgroundColor, color, borderColor, borderWidth, touchBorderless, rest]
  }
  expect(look(false)).toEqual([color.kuviBlueSurface2, std.color.whiteSurface, color.kuviBlueSurface2, 0, false, {}])
  expect(look(true, [{ margin: 4 }, { borderWidth: 1, color: 'red' }])).toEqual([
    'transparent',
    'red',
    'red',
    1,
    false,
    { margin: 4 },
  ])
  expect(look(true).at(4)).toBe(true)
})

describe('navigation', () => {
  const given: NavigationOptions = { title: 'given', headerShown: false }
  const check = (name: string, options: NavigationOptions, expected: NavigationOptions) =>
    test(name, () => expect(options).toEqual(expected))
  check('nothing of its own', wrapNavigationOptions()({ navigationOptions: given }), given)
  check(
    'a component’s options lie over the given ones',
    wrapNavigationOptions(null, { navigationOptions: { title: 'own' } })({ navigationOptions: given }),
    {
      title: 'own',
      headerShown: false,
    },
  )
  check(
    'a function alone decides',
    wrapNavigationOptions(null, { navigationOptions: () => ({ title: 'own' }) })({ navigationOptions: given }),
    {
      title: 'own',
    },
  )
  check('an answer of nothing leaves them', wrapNavigationOptions(() => {})({ navigationOptions: given }), given)
  check('nothing at all', wrapNavigationOptions()({}), {})

  test('empty parameters are left out', () => {
    const params = { trackKey: 'a', childKey: '', familyKey: null, count: 0, track: { note: 'b' } }
    expect(
      pickParams(
        ['trackKey', 'childKey', 'familyKey', 'count', 'absent', ['track', 'paramTrack'], 'constructor'],
        params,
      ),
    ).toEqual({
      trackKey: 'a',
      paramTrack: { note: 'b' },
    })
    expect(pickParams({ trackKey: 'key' }, params)).toEqual({ key: 'a' })
  })

  test('header test ids name the route in front', () => {
    const navigation = { getState: () => ({ index: 1, routes: [{ name: '/a' }, { name: '/b' }] }) }
    expect([headerRouteNameTestID({}), headerRouteNameTestID({ props: { navigation } }, 'headerLeft')]).toEqual([
      '#!headerButton',
      '/b#!headerLeft',
    ])
  })

  test('a back title that is too wide gives way', () => {
    const title = (given: string | null | undefined, textWidth?: number) =>
      shownTitle({ title: given, truncatedTitle: 'Back', textWidth, width: 80 })
    expect([title('Home'), title('Home', 90), title(''), title(null)]).toEqual(['Home', 'Back', 'Back', null])
  })
})

test('image layers merge by position', () => {
  const source = { uri: 'a' }
  const [style, other] = [{ width: 1 }, { width: 2 }]
  expect(
    flattenImageProps(
      [
        { source, style },
        { source, style },
      ],
      { source: { uri: 'b' }, style: other },
    ),
  ).toEqual([
    { source: { uri: 'b' }, style: [style, other] },
    { source, style },
  ])
  expect(flattenImageProps(null, [{ source }], { source, testID: 'x' })).toEqual([{ source, testID: 'x' }])
})

test('the largest box of a shape', () => {
  const frame = { width: 300, height: 200 }
  expect([fitBox(frame, 1), fitBox(frame, 3)]).toEqual([
    { width: 200, height: 200 },
    { width: 300, height: 100 },
  ])
})

describe('the dot for changes that still wait', () => {
  const watcher = { hasPending: () => true, onPendingChange: () => () => {} }
  const user = { family: (key: string) => (safeKey(key) === 'ours' ? { instreamzWatcher: watcher } : undefined) }
  const root = { user: () => user } as ComponentProps<typeof RootModelContext>['value']
  const check = (name: string, familyKey: string | null, waiting: boolean, value = root) =>
    test(name, () => {
      const drawn = renderToStaticMarkup(
        <RootModelContext value={value}>
          <InstreamzPendingDot familyKey={familyKey} />
        </RootModelContext>,
      )
      expect(drawn.includes('aria-label="Pending sync"')).toBe(waiting)
    })
  check('a family with waiting changes', 'ours', true)
  check('a family that the user isn’t in', 'theirs', false)
  check('no key', 'a/b', false)
  check('no family', null, false)
  check('nobody signed in', 'ours', false, null)
})
