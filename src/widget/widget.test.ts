/*
 * Checks what the phone passes on to the widgets and the watch: avatars, the watch's context, and
 * the counts of installs and openings. A new in-memory platform is installed before each test, and
 * the tests read back from `phone` what the code left there. Nothing is returned by most of the
 * calls, so the avatars, the last context and the spied sinks are the evidence.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { Track } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import { installPlatform } from '~/platform'
import { type MemoryPlatform, memoryPlatform } from '~/platform/memory'
import { AvatarMirror, migrateChildAvatarsToAppGroup } from './AvatarMirror'
import { toReceived } from './watch/received'
import { reportWatch } from './watch/WatchMetric'
import { type PhoneState, WatchWriter } from './watch/WatchWriter'

let phone: MemoryPlatform
/**
 * Replaces `phone` as well, so helpers have to read that variable when they are called and not
 * keep an earlier platform.
 */
const install = (os: 'ios' | 'android') => {
  phone = memoryPlatform({ os })
  installPlatform(phone)
}
beforeEach(() => install('ios'))

/**
 * Only `b` is a PARENT, which shows that the type of each profile is carried through and decides
 * what it records.
 */
const childz: ListedChild[] = ['a', 'b', 'c', 'd', 'e'].map((key, index) => ({
  key,
  index,
  name: key,
  childTypeKey: key === 'b' ? 'PARENT' : 'CHILD',
  familyKey: 'home',
  familyName: 'Home',
}))
/**
 * Colours go by place in the list and start again after four: the fifth profile, at index 4, has
 * the colour of the first.
 */
const tintKeyz = ['profileBlue', 'profileGreen', 'profileYellow', 'profilePink', 'profileBlue']

describe('the avatars of the widgets', () => {
  const shown = () => phone.outside.state.get().avatars
  const photo = { uri: 'kuvi.photo.avatar:a.jpg' }
  const offset = { top: '-5%', right: '0%', bottom: '-5%', left: '0%' } as const
  // Only the end of the path is fixed; the folder is left to the platform.
  const filePath = expect.stringMatching(/\/a\.jpg$/)
  // the one-time copy would hide what the others miss
  beforeEach(() => phone.prefs.set('anna.migrations.childAvatarsToAppGroup.v1', '1'))

  test('have the colour of their place, and are sent again only when they have changed', () => {
    const mirror = new AvatarMirror()
    mirror.update('anna', childz, { a: photo })
    expect(Object.values(shown()).map(({ tintKey }) => tintKey)).toEqual(tintKeyz)
    expect(shown()).toMatchObject({ a: { type: 'CHILD', filePath, offset: null }, b: { type: 'PARENT' } })
    const before = shown()
    // A new list and a new photo object with equal contents: the mirror has to compare values, not
    // references. `toBe` then proves that the state wasn't even replaced by an equal one.
    mirror.update('anna', [...childz], { a: { ...photo } })
    expect(shown()).toBe(before)
    // The same uri with another offset is a change too.
    mirror.update('anna', childz, { a: { ...photo, offset } })
    expect(shown().a?.offset).toEqual(offset)
    mirror.update('anna', childz, { a: {} })
    expect(shown().a).toEqual({ type: 'CHILD', tintKey: 'profileBlue' })
  })

  test('lose their photos at log-out, and get them back with the same user', () => {
    const mirror = new AvatarMirror()
    mirror.update('anna', childz, { a: photo })
    // Log-out, as the hook reports it. The photo that follows equals the last one sent for anna,
    // so a mirror that still compared with that one would wrongly skip it.
    mirror.update(null, null, null)
    expect(shown().a?.filePath).toBeUndefined()
    mirror.update('anna', childz, { a: photo })
    expect(shown().a).toMatchObject({ filePath })
  })

  test('are migrated once for a user, past a photo that is refused, and never on Android', async () => {
    // Not anna, whose copy is marked as done before each test. The photo of `c` is refused, yet
    // the result is ok and `a` gets its picture.
    const user = { userKey: 'ben', childzOrdered: childz, avatarz: { c: { uri: '../x' }, a: photo } }
    expect(await migrateChildAvatarsToAppGroup(user)).toEqual({ ok: true, skipped: false })
    expect(shown().a).toMatchObject({ filePath })
    expect(await migrateChildAvatarsToAppGroup(user)).toMatchObject({ skipped: true, reason: 'already_migrated' })
    // The same user gets another reason now: `not_ready` comes instead of `already_migrated`.
    install('android')
    expect(await migrateChildAvatarsToAppGroup(user)).toMatchObject({ skipped: true, reason: 'not_ready' })
  })
})

describe('the context for the watch', () => {
  const sent = () => phone.watch?.applicationContext
  const track = (trackTypeKey: string) => ({ key: 't', trackTypeKey, beginDt: new Date(5) }) as Track
  const versionInfo = { deviceKey: 'w', version: 7 }
  // Records lie among other fields here. `familyKey` is no object, `versionInfo` has no
  // `trackTypeKey`, and GROW is a kind without a watch form, so only SLEEP may come through.
  const last = { familyKey: 'home', versionInfo, prevSyncKey: 's', SLEEP: track('SLEEP'), GROW: track('GROW') }
  const state: PhoneState = {
    userKey: 'anna',
    childKey: 'a',
    childz,
    lastTrackz: { childzLastTrackz: { a: last }, versionInfo },
    familyUserConfigz: {},
  }

  test('holds the profiles, what each records, and the last records that the watch can show', async () => {
    await new WatchWriter().sendSignedIn(state, 'w')
    expect(sent()).toMatchObject({
      userKey: 'anna',
      childKey: 'a',
      version: 7,
      childz: childz.map(({ key, childTypeKey: type }, at) => ({
        key,
        type,
        familyName: 'Home',
        tintKey: tintKeyz[at],
      })),
      childUserConfigz: {
        a: { trackTypeKeyz: expect.arrayContaining(['SLEEP']) },
        b: { trackTypeKeyz: expect.not.arrayContaining(['SLEEP']) },
      },
    })
    // Apart from the match above and with `toEqual`, since `toMatchObject` would let a leftover
    // GROW or `versionInfo` pass. The date arrives as its number, 5.
    expect(sent()?.childzLastTrackz).toEqual({ a: { SLEEP: { key: 't', trackTypeKey: 'SLEEP', beginDt: 5 } } })
  })

  // The stored version 7 belongs to `w`. For `other` it doesn't count, and the context says null.
  test('tells another watch of no version', async () => {
    await new WatchWriter().sendSignedIn(state, 'other')
    expect(sent()?.version).toBeNull()
  })

  // Without a start the count begins at 0, so the first tag is 1. The second row starts one below
  // the limit of 2 ** 28 = 268435456: that number is still sent, then comes 0, then 1.
  test.each([
    [undefined, [1, 2, 3]],
    [268_435_455, [268_435_456, 0, 1]],
  ])('signed out, differs each time: after %s come %j', async (start, tags) => {
    const writer = new WatchWriter(start)
    for (const _cacheBustTag of tags) {
      await writer.sendSignedOut()
      expect(sent()).toEqual({ userKey: null, _cacheBustTag })
    }
  })

  test('is reported when the watch refuses it', async () => {
    const report = vi.spyOn(phone.sinks.crash, 'recordError')
    // The call below must still resolve, because the writer catches the refusal and reports it.
    // The message says only whether there is a user, not which one.
    phone.outside.setWatch({ refuses: true })
    await new WatchWriter().sendSignedIn(state, 'w')
    expect(report.mock.calls[0]?.[0].message).toContain('WatchWriter updateApplicationContext user=true: the watch')
  })
})

test('installing, opening and removing the watch’s app count once each, and anew for another watch', async () => {
  const event = vi.spyOn(phone.sinks.analytics, 'event')
  const check = async (installed: boolean, id: string, lastOpenDt: number | undefined, expected: unknown[]) => {
    // Clears the recorded events but not what `reportWatch` has stored, so each check builds on
    // the one before and their order matters.
    event.mockClear()
    const received = toReceived({ device: { id, model: '', name: 'Wrist' }, lastOpenDt })
    // Two reports at once: the second waits its turn, finds what the first has stored, and adds no
    // event.
    await Promise.all([reportWatch(installed, received), reportWatch(installed, received)])
    expect(event.mock.calls).toEqual(expected)
  }
  const name = 'Wrist'
  await check(true, 'w', undefined, [['watch_install', { name }]])
  await check(true, 'w', 5, [['watch_open', { at: 5, name }]])
  // The opening time is still 5, but the stored report is of `w`. Nothing of it counts for `v`, so
  // both events come again.
  await check(true, 'v', 5, [
    ['watch_install', { name }],
    ['watch_open', { at: 5, name }],
  ])
  await check(false, 'v', 5, [['watch_uninstall', { name }]])
})
