/** The data layer of a phone on a real SQLite file, with families of three sizes. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import type { ChildModel } from '~/model/familyModel/childModel/ChildModel'
import { TrackHistoryChunkModel } from '~/model/familyModel/read/history'
import { TrackSummaryModel } from '~/model/familyModel/read/summary'
import { RootModel } from '~/model/rootModel/RootModel'
import { sqlite } from '~/model/sqlite/Sqlite'
import { installPlatform } from '~/platform'
import { createFirebase, memoryStore } from '~/platform/firebase'
import { memoryPlatform } from '~/platform/memory'
import { wait } from '~/util/async'
import { toDayIndex } from '~/util/date'
import { type Figure, median, spread, time } from './figure'
import { FEW, MANY, stage, YEAR } from './stage'

const RUNS = 20

type Times = Awaited<ReturnType<typeof measure>>

export async function dataFigures(): Promise<Figure[]> {
  // the first run of the code is slower than all later ones
  await measure(FEW)
  const all: Times[] = []
  for (const size of [FEW, YEAR, MANY]) all.push(await measure(size))
  return toFigures(all)
}

async function measure(size: number) {
  const url = await stage.url(size)
  const directory = mkdtempSync(join(tmpdir(), 'kuvi-bench-phone-'))
  const firebase = createFirebase({
    url,
    store: memoryStore(new Map()),
    WebSocket,
  })
  installPlatform(memoryPlatform({ firebase, directory }))
  const open = () => RootModel.open(firebase.auth, firebase.database, firebase.messaging, sqlite)
  try {
    await firebase.auth.signInWithEmailAndPassword(`anna${size}@home.test`, 'green-apple-7')
    const sync = await time(1, () => open().then(firstSync))

    const opening: number[] = []
    for (let i = 0; i < RUNS; i++) {
      await RootModel.getAlreadyOpen()?.close()
      opening.push(...(await time(1, async () => (await open()).user().childz().get())))
    }
    const child = RootModel.getAlreadyOpen()?.user().family(`family${size}`)?.child('mia')
    if (!child) throw new Error('the family did not open')
    return { size, sync, opening, ...(await read(child)), ...(await save(child)) }
  } finally {
    await RootModel.getAlreadyOpen()?.close()
    await firebase.close()
    rmSync(directory, { recursive: true, force: true })
  }
}

async function firstSync(): Promise<void> {
  const { q } = await sqlite.open()
  // the key of the sync is stored with its last records
  while ((await q`select 1 from syncz`).rows.length === 0) await wait(5)
  await sqlite.close()
}

/** With new models each time, since one that is kept decodes only what has changed. */
async function read({ dbSync, childKey, familyKey, userKey }: ChildModel) {
  const keyz = [childKey, familyKey, userKey] as const
  const today = toDayIndex(new Date())
  return {
    summary: await time(RUNS, () => new TrackSummaryModel(dbSync, TrackSummaryModel.minDt(), ...keyz).get()),
    chunk: await time(RUNS, () => new TrackHistoryChunkModel(dbSync, today - 14, ...keyz).get()),
  }
}

async function save(child: ChildModel) {
  const conn = await sqlite.open()
  await conn.q`create table bare (json text)`
  const json = JSON.stringify({ type: 'DIAPER', note: 'x'.repeat(200) })
  const saves: number[] = []
  const bare: number[] = []
  for (let i = 0; i < 5 * RUNS; i++) {
    saves.push(
      ...(await time(1, () => child.createTrack({ trackTypeKey: 'DIAPER', beginDt: new Date(), diaperTypePee: true }))),
    )
    // sending it goes on in the background
    await wait(20)
    bare.push(...(await time(1, () => conn.execAll([conn.stmt`insert into bare values (${json})`]))))
  }
  await conn.q`drop table bare`
  await sqlite.close()
  return { saves, bare }
}

function toFigures(all: readonly Times[]): Figure[] {
  const name = (size: number) => `${size.toLocaleString('en')} records`
  const few = all[0] as Times
  /** Beside the smallest family. */
  const growth = (what: string, of: (times: Times) => readonly number[], atMost: (size: number) => number) =>
    all.map((times): Figure => {
      const measured = of(times).length < RUNS ? { median: median(of(times)) } : spread(of(times))
      const figure: Figure = { what: `${what}, ${name(times.size)}`, measured, unit: 'ms' }
      return times === few
        ? figure
        : { ...figure, beside: { what: `with ${name(FEW)}`, value: median(of(few)) }, atMost: atMost(times.size) }
    })
  const flat = () => 1.5
  return [
    ...growth('opening the models', ({ opening }) => opening, flat),
    ...growth('home summary', ({ summary }) => summary, flat),
    ...growth('a history chunk', ({ chunk }) => chunk, flat),
    ...growth(
      'first full sync',
      ({ sync }) => sync,
      (size) => size / FEW,
    ),
    ...all.map(({ size, saves, bare }): Figure => {
      const beside = { what: 'a bare insert and flush in the same file', value: median(bare) }
      return { what: `saving one record, ${name(size)}`, measured: spread(saves), unit: 'ms', beside }
    }),
  ]
}
