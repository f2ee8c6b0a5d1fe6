/*
 * Builds databases as they stood at an earlier version, fills them with awkward rows and migrates
 * them to the newest layout. The helpers run the real steps up to the chosen version, so a changed
 * step also changes the starting point of these tests. Beyond the final layout, they check that
 * data survive a run killed at any of its writes, and that steps can be repeated over their own
 * results.
 */
import { expect, test } from 'vitest'
import { Connection } from '~/model/sqlite/Sqlite'
import { installPlatform, type SqliteDriver } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { checkNeedsMigrate, migrate, migrationzToRun } from './index'
import { stepz } from './stepz'

const newDriver = () => memoryPlatform().sqlite.open('test')
/**
 * SQLite's own entries, such as the automatic indexes of primary keys, are left out; sorting by
 * name makes the list comparable.
 */
const layout = async ({ q }: Connection) =>
  (await q`select type, name, sql from sqlite_master where name not like 'sqlite_%' order by name`).rows

/** A device whose app stopped at that version. */
async function openAt(version: number): Promise<{ conn: Connection; driver: SqliteDriver }> {
  const driver = await newDriver()
  const conn = new Connection(driver)
  // Called for its side effect: it creates the migrate table with its one row, without which the
  // update below would change nothing.
  await migrationzToRun(conn)
  // The steps go one by one because some look at the present layout before they choose their
  // statements.
  for (const step of stepz.filter((each) => each.version <= version)) await conn.execAll(await step.up(conn))
  await conn.q`update migrate set migrateVersion = ${version}`
  return { conn, driver }
}

const insertTrack = ({ q }: Connection, key: string, record: object, medicineName?: string) =>
  q`insert into trackz (key, json, beginDt, familyKey, trackGroupKey, trackTypeKey, medicineName)
    values (${key}, ${JSON.stringify(record)}, 1, 'f', 'MEDICAL', 'MEDICAL.MEDICINE', ${medicineName})`

test('an empty database gets the newest layout in one run', async () => {
  const conn = new Connection(await newDriver())
  expect(await checkNeedsMigrate({ conn })).toBe(true)
  await migrate({ conn })
  expect((await conn.q`select * from migrate`).rows).toEqual([{ migrateVersion: 200 }])
  expect(await checkNeedsMigrate({ conn })).toBe(false)
  // foodNamez is absent because its rows moved to trackSetValuez. unsentTrackz comes from no step
  // but from the statements that close each migrate.
  expect((await layout(conn)).map(({ name }) => name)).toEqual([
    'deletedTrackz',
    'migrate',
    'syncz',
    'trackPhotoz',
    'trackSetValuez',
    'trackz',
    'trackz__familyKey_beginDt',
    'trackz__familyKey_childKey_beginDt',
    'trackz__familyKey_childKey_trackTypeKey_beginDt',
    'unsentTrackz',
    'versionz',
  ])
})

test('only the steps after the stored version run', async () => {
  const { conn } = await openAt(141)
  expect((await migrationzToRun(conn)).map(({ version }) => version)).toEqual([152, 157, 199, 200])
})

test('the oldest data come through, wherever the run is killed', async () => {
  const check = async (killAt: number): Promise<boolean> => {
    // At 93 the food names are still encoded and have a table of their own, so the run passes
    // through the decoding and both rebuilds of trackz.
    const { conn: old, driver } = await openAt(93)
    await insertTrack(old, 'a', { type: 'MEDICAL.MEDICINE', note: 'with milk' }, 'Syrup')
    // This text matches the search for a note, but the note belongs to the photo, so the record's
    // own must stay null.
    await insertTrack(old, 'b', { type: 'MEDICAL.MEDICINE', photo: { note: 'nested', uri: 'x' } })
    await insertTrack(old, 'c', { type: 'MEDICAL.MEDICINE', note: '' })
    // The first two names decode to the same 'Dr. A' and must end as one row; '100%' is no valid
    // encoding and must come through unchanged.
    await old.q`insert into foodNamez (trackKey, foodName) values ('a', 'Dr%2E%20A'), ('a', 'Dr. A'), ('b', '100%')`
    let left = killAt
    const dying: SqliteDriver = {
      ...driver,
      // A spread copies only an object's own properties, so methods that a driver has from its
      // class must be passed on by hand.
      run: (statement) => driver.run(statement),
      close: () => driver.close(),
      // the process ends before the commit
      runAll: (statements) => (left-- === 0 ? Promise.reject(new Error('killed')) : driver.runAll(statements)),
    }
    const killed = await migrate({ conn: new Connection(dying) }).then(
      () => false,
      () => true,
    )
    // The same database is opened again through the working driver, like the next start of the app
    // after the kill.
    const conn = new Connection(driver)
    await migrate({ conn })
    expect((await conn.q`select key, note from trackz order by key`).rows).toEqual([
      { key: 'a', note: 'with milk' },
      { key: 'b', note: null },
      { key: 'c', note: null },
    ])
    expect((await conn.q`select trackKey, setKey, value from trackSetValuez order by trackKey, setKey`).rows).toEqual([
      { trackKey: 'a', setKey: 'FEED.SOLID:foodz', value: 'Dr. A' },
      { trackKey: 'a', setKey: 'MEDICAL.MEDICINE:medicinez', value: 'Syrup' },
      { trackKey: 'b', setKey: 'FEED.SOLID:foodz', value: '100%' },
    ])
    return killed
  }
  let killAt = 0
  // Each round starts from a new database and dies one write later than the last; the first run
  // that gets through ends the loop.
  while (await check(killAt)) killAt++
  // Ten steps come after version 93. A smaller count would mean that some of them didn't go
  // through runAll and were never interrupted.
  expect(killAt).toBeGreaterThan(9)
})

test('a run whose version an earlier app never stored is repeated without harm, wherever it began', async () => {
  for (const { version } of stepz) {
    const { conn } = await openAt(199)
    await insertTrack(conn, 'a', { note: 'kept' })
    await conn.q`insert into trackSetValuez (trackKey, setKey, value) values ('a', 'FEED.SOLID:foodz', 'Apple')`
    const before = await layout(conn)
    // Only the number goes back, not the layout: with 79, the steps from 85 to 199 all meet work
    // that is already done.
    await conn.q`update migrate set migrateVersion = ${version}`
    await migrate({ conn })
    // Tables and indexes may be added, but none that was there may be missing.
    expect((await layout(conn)).map(({ name }) => name)).toEqual(expect.arrayContaining(before.map(({ name }) => name)))
    const joined = await conn.q`select key, value from trackz join trackSetValuez on trackKey = key`
    expect(joined.rows).toEqual([{ key: 'a', value: 'Apple' }])
  }
})

test('photos without a record are dropped when photos get their family', async () => {
  const { conn } = await openAt(128)
  await insertTrack(conn, 'a', {})
  // Photo 2 points to a record that doesn't exist, so the join that looks up the family finds none
  // for it; photo 1 gets 'f' from record a.
  await conn.q`insert into trackPhotoz (uri, trackKey, status) values ('1', 'a', 'done'), ('2', 'gone', 'done')`
  await migrate({ conn })
  expect((await conn.q`select * from trackPhotoz`).rows).toEqual([
    { familyKey: 'f', uri: '1', trackKey: 'a', status: 'done' },
  ])
})

test('an old Android gets no index on an expression', async () => {
  // 23 is just below the limit of 24, so both indexes on ifnull(childKey, '') are left out.
  installPlatform(memoryPlatform({ os: 'android', apiLevel: 23 }))
  const conn = new Connection(await newDriver())
  await migrate({ conn })
  // The platform is shared by the whole module, so it must be put back or later tests would run as
  // an old Android.
  installPlatform(memoryPlatform())
  expect((await layout(conn)).filter(({ type }) => type === 'index').map(({ name }) => name)).toEqual([
    'trackz__familyKey_beginDt',
  ])
})
