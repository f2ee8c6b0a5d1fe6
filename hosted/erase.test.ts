import { expect, test } from 'vitest'
import { erasingPath } from '../server/family/erase'
import { nullLogger } from '../server/log'
import { createFamily, outcome, startTestServer } from '../server/testing/kit'
import { range } from '../src/util/list'
import { isObject } from '../src/util/value'
import { placed } from './records'
import { connect } from './services'

/** How long a function may take to answer a call. */
const CALL_MS = 60_000

test('a year of records goes with its profile while the call lasts, and the next night what a call has left', async () => {
  const servers = await startTestServer()
  const anna = await servers.join('anna')
  await createFamily(anna, 'F')
  await anna.database.ref('familyz/F/childz/mia').set({ type: 'BABY', name: 'Mia' })
  const project = { projectId: 'kuvi', databaseURL: `${servers.server.url}?ns=kuvi` }
  const { database } = connect(nullLogger, Date.now, project, 'year')
  const json = JSON.stringify({ type: 'FEED', beginDt: 1, updateDt: 1, etag: 'a', note: 'x'.repeat(150) })
  const fill = async (child: string, first: number, count: number) => {
    const record = { json, changedDt: 1, etag: 'a', createUserKey: anna.uid, deleted: false, child }
    const own = range(count).map((i) => {
      const key = `${child}${first + i}`
      return placed('F', key, { ...record, key }, first + i)
    })
    await database.ref().update(Object.assign({}, ...own))
  }
  const left = async () => {
    const found: unknown = (await database.ref('recordz/F/trackz').get()).val()
    const records = Object.values(isObject(found) ? found : {}).map((record) => record as { key: string; json: string })
    return records.filter((record) => record.json === json).map(({ key }) => key.replace(/\d+$/, ''))
  }
  for (const part of range(3)) await fill('mia', part * 5000 + 1, 5000)
  await fill('tom', 20_000, 3)
  await fill('eva', 30_000, 1)
  const begun = performance.now()
  await anna.call('/family/childz/delete', { familyKey: 'F', childKey: 'mia' })
  expect(performance.now() - begun).toBeLessThan(CALL_MS)
  expect(await left()).toEqual(['tom', 'tom', 'tom', 'eva'])

  await database.ref().update({ [erasingPath('F', 'tom')]: true, [erasingPath('G')]: true })
  expect(await outcome(createFamily(anna, 'G'))).toContain('denied')
  await servers.server.photos.sweep()
  await createFamily(anna, 'G')
  expect(await left()).toEqual(['eva'])
  expect((await database.ref('erasing').get()).exists()).toBe(false)
  database.goOffline()
  await servers.stop()
})
