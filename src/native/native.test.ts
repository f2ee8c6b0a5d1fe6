/*
 * Runs the notification, permission and photo modules against a phone in memory, the first two
 * groups on both systems. Tests turn the phone's clock, press notifications or fill its files,
 * then compare what the phone holds with what the modules returned. Each notification and
 * permission test gets a fresh phone from `start`, while the photo tests share one and its files.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { type MemoryOptions, type MemoryPlatform, memoryPlatform } from '~/platform/memory'

/** Starts the app's modules anew on a phone of that kind. */
async function start(options: MemoryOptions = {}) {
  // Modules may read the platform as they load, so the old ones are dropped and the new ones
  // imported only after `installPlatform`. A static import of them at the top would stay bound to
  // an earlier phone.
  vi.resetModules()
  const phone = memoryPlatform(options)
  const { installPlatform } = await import('~/platform')
  installPlatform(phone)
  return { phone, notification: await import('./notification'), metric: await import('~/client/metric') }
}
const at = (text: string) => new Date(`2025-03-01T${text}Z`)

describe.each(['ios', 'android'] as const)('notifications on %s', (os) => {
  let phone: MemoryPlatform
  let notification: typeof import('./notification')
  let metric: typeof import('~/client/metric')
  beforeEach(async () => {
    ;({ phone, notification, metric } = await start({ os }))
    // An hour before the reminder is due, so scheduling it leaves it pending.
    phone.turnClock(at('08:00'))
    await phone.notifications.requestPermission()
  })
  const pending = async () =>
    (await phone.notifications.pending()).map(({ notification, trigger }) => [
      notification.id,
      notification.body,
      trigger.timestamp,
    ])
  // The null `familyKey` is there on purpose: it must not turn up in the link that a press opens.
  const reminder = {
    key: 'K',
    date: at('09:00'),
    message: 'Bath',
    userInfo: { reminder: { childKey: 'C', familyKey: null }, toast: 'Bath' },
  }

  test('one key is one notification', async () => {
    await notification.scheduleReminderNotification(reminder)
    await notification.scheduleReminderNotification({ ...reminder, date: at('10:00') })
    // The second call replaced the first under the same key: one entry, at 10:00.
    expect(await pending()).toEqual([['K', 'Bath', +at('10:00')]])
    // A missing list has to be accepted without an error.
    await notification.cancelReminderNotificationz(undefined)
    await notification.cancelReminderNotificationz(['K'])
    expect(await pending()).toEqual([])
  })

  test('a daily one comes again at the same time until it is cancelled', async () => {
    await notification.scheduleReminderNotification({ ...reminder, repeatType: 'day' })
    phone.turnClock(at('09:00'))
    // Turning the clock to 09:00 fires the first one, and the next is due 24 hours later under the
    // same id.
    expect(await pending()).toEqual([['K', 'Bath', +at('09:00') + 24 * 60 * 60 * 1000]])
    await notification.cancelReminderNotification('K')
    // Cancelling has to clear the tray as well as what is still to come.
    expect([await pending(), await phone.notifications.displayed()]).toEqual([[], []])
  })

  test('a press counts and opens the link', async () => {
    await notification.scheduleReminderNotification(reminder)
    phone.turnClock(at('09:00'))
    // Showing a notification takes some asynchronous steps after the clock has turned, hence the
    // wait.
    await vi.waitFor(async () => expect(await phone.notifications.displayed()).toHaveLength(1))
    const [shown] = await phone.notifications.displayed()
    expect(shown).toMatchObject({ title: 'Reminder', data: { notificationType: 'REMINDER', toast: 'Bath' } })
    // The scheme is left open; the query must hold the child and the toast and nothing for the
    // null family.
    expect(shown?.data.url).toMatch(/:\/\/child\/activity\?childKey=C&toast=Bath$/)
    await phone.notifications.press('K')
    await vi.waitFor(() => expect(phone.host.opened).toEqual([shown?.data.url]))
    expect(metric.getLog()).toEqual([expect.objectContaining({ event: 'open_notification', type: 'REMINDER' })])
  })

  test('a running timer stands in the tray of Android until it is cancelled', async () => {
    const unstoppedTimer = {
      beginDt: +at('08:00'),
      navTarget: { routeName: '/activity/sleep', params: { trackKey: 'T' } },
    }
    const timer = {
      key: '7',
      date: at('20:00'),
      message: 'long',
      timerMessage: 'Sleep timer running',
      timerTitle: 'Sleep Timer',
      userInfo: { unstoppedTimer },
    }
    await notification.scheduleUnstoppedTimerNotification(timer)
    expect(await pending()).toEqual([['7', 'long', +at('20:00')]])
    const shown = await phone.notifications.displayed()
    // Both systems schedule the long-run message for 20:00, but only Android shows the timer at
    // once. Its timestamp is the begin of the sleep, 08:00, not the time of the reminder.
    expect(shown.map(({ title, android }) => [title, android?.ongoing, android?.timestamp])).toEqual(
      os === 'ios' ? [] : [['Sleep Timer', true, +at('08:00')]],
    )
    await notification.cancelUnstoppedTimerNotification('7')
    expect([await pending(), await phone.notifications.displayed()]).toEqual([[], []])
  })
})

describe('permissions', () => {
  // On iOS the time until the refusal decides: after 150 ms it counts as skipped, after 3000 ms it
  // doesn't. On Android the refusal after 3000 ms counts as skipped too.
  test.each([
    ['ios', 150, true],
    ['ios', 3000, false],
    ['android', 3000, true],
  ] as const)('%s, refused after %i ms: skipped %s', async (os, ms, skipped) => {
    const { phone, notification } = await start({ os })
    // Imported after `start`, so that it sets the clock of the same module instance that the
    // notification code uses.
    const { setClock } = await import('~/util/clock')
    setClock(0)
    const refuse = async () => {
      // The clock moves while the request is under way, so the code measures exactly `ms` between
      // asking and the answer.
      setClock(ms)
      return { authorised: false }
    }
    vi.spyOn(phone.notifications, 'requestPermission').mockImplementation(refuse)
    vi.spyOn(phone.notifications, 'getSettings').mockResolvedValue({ authorised: false, androidAlarmEnabled: true })
    expect((await notification.checkPermissions()).prompted).toBeUndefined()
    expect(await notification.requestPermissions()).toEqual({ alert: false, alarm: true, prompted: true, skipped })
    // That the user was asked is remembered: undefined before the request, true after it.
    expect((await notification.checkPermissions()).prompted).toBe(true)
  })
})

describe('photo files', async () => {
  // Runs once, while the tests are being collected. All tests below share this phone, so what one
  // of them changes is there for the next.
  const { phone } = await start()
  const photo = await import('./photoFile')
  const source = 'file:///picked.jpg'
  const uri = 'kuvi.photo.track:F/a.jpg'
  phone.photos.files.set(source, new Uint8Array([1, 2, 3]))

  test('addresses', () => {
    const [scheme] = phone.files.schemes.filter(({ scheme }) => scheme === 'kuvi.photo.track')
    // The directory may end in a slash or not; the expected path has exactly one before "F".
    expect(photo.resolvePhotoUri(uri)).toBe(`${scheme?.directoryUri.replace(/\/$/, '')}/F/a.jpg`)
    expect(photo.resolvePhotoUri('https://mail.test/a.jpg')).toBe('https://mail.test/a.jpg')
    expect(photo.encryptedPhotoUri(uri)).toBe(`${uri}.enc`)
  })

  test('a photo survives encryption, and its copies differ', async () => {
    const { photoUri } = await photo.copyToTrackPhoto(source, { pathPrefix: 'F' })
    const key = await photo.createCryptSecretKey()
    const encrypt = async () => {
      const { encryptedPhotoUri } = await photo.encryptPhoto(photoUri, key)
      // The bytes are read at once, since the next encryption may write to the same address.
      return { encryptedPhotoUri, bytes: phone.photos.files.get(photo.resolvePhotoUri(encryptedPhotoUri)) }
    }
    const first = await encrypt()
    // The same photo under the same key must give different bytes each time.
    expect((await encrypt()).bytes).not.toEqual(first.bytes)
    // With the original gone, the bytes compared at the end can only come from decryption. Before
    // that, another key has to be refused.
    await photo.deletePhoto(photoUri)
    expect(await photo.existsPhoto(photoUri)).toBe(false)
    await expect(photo.decryptPhoto(first.encryptedPhotoUri, await photo.createCryptSecretKey())).rejects.toThrow()
    expect(await photo.decryptPhoto(first.encryptedPhotoUri, key)).toEqual({ photoUri })
    expect(phone.photos.files.get(photo.resolvePhotoUri(photoUri))).toEqual(new Uint8Array([1, 2, 3]))
  })

  test("another caregiver's record can't reach a file outside", async () => {
    const bad = 'kuvi.photo.track:../secret'
    const operations = [
      photo.resolvePhotoUri,
      photo.toPath,
      photo.existsPhoto,
      photo.deletePhoto,
      photo.sharePhoto,
      photo.encryptedPhotoUri,
    ]
    for (const operation of operations)
      await expect((async () => operation(bad))()).rejects.toThrow(`invalid photoUri '${bad}'`)
    await expect(photo.decryptPhoto(`${bad}.enc`, 'key')).rejects.toThrow('invalid photoUri')
  })

  test('only a full disk is an error', async () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => {})
    // A source that doesn't exist gives an empty `photoUri` instead of a rejection.
    expect(await photo.copyToAvatarPhoto('file:///gone.jpg')).toEqual({ photoUri: '' })
    // Stays set for the tests that follow on this phone, so one that writes files has to come
    // earlier or reset it.
    phone.photos.diskFull = true
    await expect(photo.copyToAvatarPhoto(source)).rejects.toMatchObject({ code: 'KuviFile/diskFull' })
  })

  test('codes of what can not be decrypted', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    await expect(photo.decryptPhoto('https://mail.test/a.enc', 'key')).rejects.toMatchObject({
      code: 'file/invalid-scheme',
    })
    // The scheme is right here, but the name ends in ".jpg" rather than ".enc".
    await expect(photo.decryptPhoto(uri, 'key')).rejects.toMatchObject({ code: 'file/invalid-file-ext' })
    expect(await photo.existsPhoto('file:///old.jpg')).toBe(false)
  })
})
