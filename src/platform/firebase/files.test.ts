import { afterEach, expect, test, vi } from 'vitest'
import { outcome } from '../../../server/testing/kit'
import type { Auth } from '../backend'
import { serviceError } from './error'
import { createFiles } from './files'

afterEach(() => vi.restoreAllMocks())

const signedIn = { getIdToken: async () => 'token' }
/** After an hour offline the sign-in has to be renewed before anything else. */
const expired = { getIdToken: () => Promise.reject(serviceError('auth/network-request-failed', 'offline')) }
const halfAFile = () =>
  new ReadableStream({
    pull(controller) {
      controller.enqueue(new Uint8Array(10))
      controller.error(new TypeError('terminated'))
    },
  })

test.each([
  ['an hour offline', expired, () => new Response(), 'storage/retry-limit-exceeded'],
  ['a connection lost half way', signedIn, () => new Response(halfAFile()), 'storage/retry-limit-exceeded'],
  ['a restarting server', signedIn, () => new Response('', { status: 502 }), 'storage/retry-limit-exceeded'],
  ['too many calls', signedIn, () => new Response('', { status: 429 }), 'storage/retry-limit-exceeded'],
  ['a refusal', signedIn, () => new Response('', { status: 403 }), 'storage/unauthorized'],
])('%s', async (_, currentUser, answer, code) => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => answer())
  const files = createFiles('http://files.test', { currentUser } as unknown as Auth)
  expect(await outcome(files.get('photo/f/a.jpg'))).toBe(code)
})
