/*
 * Checks which obstacle toPushObstacle names when several facts stand in the way at once, and that
 * it names none when nothing does. Each row lists only what differs from a browser where push
 * works.
 */
import { expect, test } from 'vitest'
import { type BrowserFacts, toPushObstacle } from './pushObstacle'

/**
 * The first row changes nothing here and so expects undefined.
 */
const fine: BrowserFacts = { isSecure: true, isAppleTab: false, hasPush: true, permission: 'granted' }

test.each<[Partial<BrowserFacts>, string | undefined]>([
  [{}, undefined],
  [{ permission: 'default' }, undefined],
  [{ permission: 'denied' }, 'refused'],
  // neither the settings nor the home screen would help
  [{ isSecure: false, isAppleTab: true, hasPush: false, permission: 'denied' }, 'insecure'],
  [{ isAppleTab: true, hasPush: false, permission: undefined }, 'browserTab'],
  [{ hasPush: false }, 'unsupported'],
])('%j: %s', (facts, reason) => expect(toPushObstacle({ ...fine, ...facts })?.reason).toBe(reason))
