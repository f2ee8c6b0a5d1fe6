/*
 * Takes one phone through three runs: online, then without a server, then restarted until the
 * server is back. Each run gets a new device and platform, while `kept`, `directory` and the
 * copied `prefs` carry over what the phone holds between starts. The middle run reads and changes
 * data under a time limit, and the last checks that an entry left in the unsent table reaches the
 * server. Each model is closed before the next one opens, since `RootModel.open` would otherwise
 * wait.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { installPlatform } from '~/platform'
import { startBackEnd } from '~/platform/firebase/testKit'
import { memoryPlatform } from '~/platform/memory'

test('a start without network shows what the phone has, and keeps what is saved', async () => {
  const backEnd = await startBackEnd()
  const directory = mkdtempSync(join(tmpdir(), 'kuvi-phone-'))
  const kept = new Map<string, string>()
  const online = await backEnd.join('anna', kept)
  const before = memoryPlatform({ firebase: online, directory })
  await before.notifications.requestPermission()
  installPlatform(before)
  // Loaded only after `installPlatform`, since a module may look at the platform while it loads.
  const { RootModel } = await import('./RootModel')
  const { sqlite } = await import('~/model/sqlite/Sqlite')
  const open = ({ auth, database, messaging }: typeof online) => RootModel.open(auth, database, messaging, sqlite)

  const first = await open(online)
  const family = await first.user().createFamily()
  const child = await family.createChild({ name: 'Mia', birthDate: new Date() })
  await child.createTrack({ trackTypeKey: 'DIAPER', beginDt: new Date(), diaperTypePee: true })
  // a log-out would lose nothing
  await vi.waitFor(async () => expect(await first.user().hasUnsent()).toBe(false), { timeout: 20_000 })
  await first.close()
  await online.close()
  await backEnd.stopServer()

  const offline = backEnd.device(kept)
  // The next platform is a new object, so the preferences are read out of the earlier one and
  // handed over.
  const prefs = Object.fromEntries(
    await Promise.all((await before.prefs.keys()).map(async (key) => [key, (await before.prefs.get(key)) ?? ''])),
  )
  installPlatform(memoryPlatform({ firebase: offline, directory, prefs }))
  // Waits for the first word on the sign-in, so that the model doesn't open before the user is
  // known.
  await new Promise((resolve) => offline.auth.onAuthStateChanged(resolve))
  // The limit of one second spans the open, the reads and the first saves, so a long wait for the
  // absent server in them would fail the test.
  const beginMs = performance.now()
  const second = await open(offline)
  const [mia] = await second.user().childz().get()
  expect(mia?.name).toBe('Mia')
  const again = second
    .user()
    .family(family.familyKey)
    ?.child(mia?.key ?? '')
  // Opening alone must leave nothing to send; the rename below then does.
  expect(await second.user().hasUnsent()).toBe(false)
  await again?.update({ ...mia, name: 'Mila' })
  expect(await second.user().hasUnsent()).toBe(true)
  await again?.createTrack({ trackTypeKey: 'DIAPER', beginDt: new Date(), diaperTypePoop: true })
  // One record comes from the online run, the other was just saved.
  expect(await again?.trackHistoryByType('DIAPER').get()).toHaveLength(2)
  expect(performance.now() - beginMs).toBeLessThan(1000)

  // none of these may wait for the server
  const user = second.user()
  await user.userSelf().update({ name: 'Anna' })
  const own = await user.createFamilySelf()
  await own.familyUserConfig().updateTrackTypeConfig([['PARENT_MOOD', false]])
  await own.createChild({ childTypeKey: 'PARENT', name: 'Anna' })
  // a family that was made here misses nothing, although it was never synced
  expect(await user.generateCsvExport({ familyKey: own.familyKey })).toContain('"Anna"')
  // as an app leaves it that is ended before the queue has the entry
  await user.conn.q`insert into unsentTrackz select 'ended', familyKey, etag, json from trackz limit 1`
  await second.close()
  await offline.close()

  const restarted = backEnd.device(kept)
  installPlatform(memoryPlatform({ firebase: restarted, directory, prefs }))
  await new Promise((resolve) => restarted.auth.onAuthStateChanged(resolve))
  const third = await open(restarted)
  // The server is still down, so these names come from the phone itself.
  expect((await third.user().childz().get()).map(({ name }) => name).sort()).toEqual(['Anna', 'Mila'])
  await backEnd.startServer()
  // A separate sign-in asks the server directly, so the entry can't be found merely because this
  // phone has it.
  const onServer = (await backEnd.logIn('anna')).callable('app')
  const { familyKey } = family
  const sync = async () => (await onServer({ action: '/family/trackz/sync2', familyKey })).data
  await expect.poll(sync, { timeout: 20_000 }).toHaveProperty('trackz.ended')
  await third.close()
  await backEnd.end()
  rmSync(directory, { recursive: true })
})
