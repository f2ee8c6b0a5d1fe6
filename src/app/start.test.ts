import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Track, TrackForm } from '~/commons/types'
import { installPlatform } from '~/platform'
import { startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'
import { MINUTE } from '~/util/date'

let backEnd: Awaited<ReturnType<typeof startBackEnd>>
beforeAll(async () => {
  backEnd = await startBackEnd()
})
afterAll(() => backEnd.end())

test('a push message starts the app without screens, and the notice of a timer that somebody stopped goes', async () => {
  const anna = await backEnd.join('anna', undefined, { isForeground: () => false })
  const phone = memoryPlatform({ firebase: anna, headless: true, prefs: { 'auth.hasLoggedIn': 'true' } })
  installPlatform(phone)
  const [{ createFamily, FamilyPhone, openDatabase }, { UnstoppedTimerzModel }, { getLog }, { shared }, { start }] =
    await Promise.all([
      import('~/model/testKit'),
      import('~/model/familyModel/UnstoppedTimerzModel'),
      import('~/client/metric'),
      import('~/client/openStamps'),
      import('./start'),
    ])
  const family = await createFamily(anna)
  await anna.messaging.subscribeToTopic(`family.${family.familyKey}`)
  const other = new FamilyPhone(await backEnd.logIn('anna'), await openDatabase(), family)
  const sleep = {
    trackTypeKey: 'SLEEP',
    beginDt: new Date(Date.now() - 5 * MINUTE),
    childKey: family.childKey,
  } as TrackForm
  await other.save('t1', sleep)
  const store = { on: () => undefined, off: () => undefined } as unknown as ConstructorParameters<
    typeof UnstoppedTimerzModel
  >[0]
  await new UnstoppedTimerzModel(store, family.familyKey, other.dao.userKey).updateTrack(sleep as Track, 't1')
  expect(await phone.notifications.pending()).toHaveLength(1)

  start()
  await other.save('t1', { ...sleep, endDt: new Date() })
  await vi.waitFor(async () => expect(await phone.notifications.pending()).toEqual([]), { timeout: 10_000 })
  expect([getLog().filter(({ event }) => event === 'app_open'), shared]).toEqual([[], {}])
})
