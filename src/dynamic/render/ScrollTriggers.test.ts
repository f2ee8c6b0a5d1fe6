/*
 * Checks which triggers fire by feeding made-up scroll steps to one ScrollTriggers object and
 * comparing the result as text. Each fired entry reads as the action's type, then a colon and the
 * extra value if there is one, such as "a:25" or "a:s". The steps of a test build on each other,
 * because offsets and fired triggers are remembered between them.
 */
import { expect, test } from 'vitest'
import type { Trigger } from '../document/types'
import { ScrollTriggers } from './ScrollTriggers'

/**
 * The name becomes the type of the only action, which is how a result tells the triggers apart.
 */
const trigger = (name: string, type: string, fields: object = {}): Trigger => ({
  type,
  actions: [{ type: name }],
  ...fields,
})
const depth = (name: string, ...thresholds: number[]) => trigger(name, 'scrollDepth', { thresholds })

/** A page of 1000 points, 100 of them in sight; a watched section lies from 300 to 350. */
function open(...triggers: Trigger[]) {
  const page = new ScrollTriggers()
  page.setTriggers(triggers)
  const scrollTo = (offset: number) => {
    const fired: string[] = []
    page.scrolled(
      { contentHeight: 1000, offset, spanOf: () => ({ y: 300, height: 50 }), visibleHeight: 100 },
      (actions, extra) => fired.push([actions[0]?.type, ...Object.values(extra ?? {})].join(':')),
    )
    return fired.join(' ')
  }
  return { page, scrollTo }
}

test('each threshold fires once, for the first trigger that lists it', () => {
  const { scrollTo } = open(depth('a', 25, 50, 75, 90, 100), depth('b', 50, 60))
  // At 700 the lower edge is at 800 of 1000, a depth of 80; "a" has already taken 50, so "b" is
  // left with 60. At 899.5 half a point is missing, which counts as the end.
  expect([700, 700, 0, 899.5].map(scrollTo)).toEqual(['a:25 a:50 a:75 b:60', '', '', 'a:90 a:100'])
})

test('thresholds fire again only once the triggers are others', () => {
  const { page, scrollTo } = open(depth('a', 50))
  scrollTo(500)
  // Equal content in new objects keeps what has fired.
  page.setTriggers([depth('a', 50)])
  expect(scrollTo(500)).toBe('')
  page.setTriggers([depth('b', 50)])
  expect(scrollTo(500)).toBe('b:50')
})

test('a direction fires on every step that is long enough', () => {
  const { scrollTo } = open(
    trigger('down', 'scrollDirection', { direction: 'down' }),
    trigger('up', 'scrollDirection', { direction: 'up', minDelta: 30 }),
  )
  // The moves are 10, 11, 79, -30 and -31: a move of exactly the least distance doesn't fire.
  expect([10, 21, 100, 70, 39].map(scrollTo)).toEqual(['', 'down', 'down', '', 'up'])
})

test('a section fires while it overlaps what is in sight, once unless it says otherwise', () => {
  const { page, scrollTo } = open()
  const triggers = [trigger('a', 'inView'), trigger('b', 'inView', { once: false })]
  page.inViewRegistry.set('s', { fired: new Set(), triggers, view: null })
  // At 200 the lower edge only touches the section's top at 300, and at 350 the upper edge touches
  // its bottom.
  expect([200, 201, 349, 350].map(scrollTo)).toEqual(['', 'a:s b:s', 'b:s', ''])
})
