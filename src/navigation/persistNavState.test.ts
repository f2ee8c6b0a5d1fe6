/*
 * Runs the navigation state through saving and loading against in-memory preferences, to check
 * what is kept, for whom, and when it is dropped.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type Firebase, installPlatform, platform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import {
  clearPersistedNavState,
  handleNavigationStateChange,
  loadPersistedNavState,
  type NavState,
} from './persistNavState'

let uid: string | null
/**
 * Copies `uid` as it is now, so a test that changes the user has to call this again.
 */
const phone = (navState?: string) =>
  installPlatform(
    memoryPlatform({
      prefs: navState === undefined ? {} : { 'U.navState': navState },
      firebase: { auth: { currentUser: uid && { uid } } } as Firebase,
    }),
  )
beforeEach(() => {
  uid = 'U'
  phone()
})

/** The given route in front of the home screen, inside the main stack. */
const open = (name: string, params?: object): NavState => ({
  index: 0,
  routes: [
    {
      name: 'Main',
      state: {
        index: 1,
        routes: [
          { name: '/main/tracker', params: { toast: 'kept' } },
          { name, ...(params && { params }) },
        ],
      },
    },
  ],
})

test('an editor comes back with its form, and without what was only for the moment', async () => {
  const params = { childKey: 'C', familyKey: 'F', form: { note: 'x' } }
  // The toast and the empty `trackKey` must go, but the toast on `/main/tracker` stays, since that
  // route isn't the focused one.
  handleNavigationStateChange(open('/activity/feed/bottle', { ...params, toast: 'Saved', trackKey: '' }))
  expect(await loadPersistedNavState('U')).toEqual(open('/activity/feed/bottle', params))
  // Another user on the same device gets nothing, because the key contains the user.
  expect(await loadPersistedNavState('V')).toBeUndefined()
})

test.each(['/pregnancy/activity/mood', '/pregnancy/appointment', '/activity'])('%s ends it', async (name) => {
  // Stores a state first, so that the next change has something to clear.
  handleNavigationStateChange(open('/activity/diaper'))
  handleNavigationStateChange(open(name))
  expect(await loadPersistedNavState('U')).toBeUndefined()
})

test('nobody signed in, nothing stored', async () => {
  uid = null
  phone()
  handleNavigationStateChange(open('/activity/diaper'))
  await clearPersistedNavState()
  expect(await platform.prefs.keys()).toEqual([])
})

// In turn: no index, no routes, no object, and text that doesn't parse. All must end in undefined
// rather than an exception.
test.each(['{}', '{"index":0}', 'null', '{'])('stored %s is no state', async (stored) => {
  vi.spyOn(console, 'warn').mockImplementationOnce(() => {})
  phone(stored)
  expect(await loadPersistedNavState('U')).toBeUndefined()
})
