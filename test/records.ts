/** What the back end holds of a family, asked beside the app. */
import { WebSocket } from 'ws'
import type { TrackDbObj } from '../src/commons/types'
import { createFirebase, memoryStore } from '../src/platform/firebase'
import { sortBy } from '../src/util/list'

export async function watchRecords(url: string, seed: { email: string; password: string; familyKey: string }) {
  const device = createFirebase({ url, store: memoryStore(new Map()), WebSocket })
  await device.auth.signInWithEmailAndPassword(seed.email, seed.password)
  const read = async () => {
    const answer = await device.callable('app')({
      action: '/family/trackz/sync2',
      familyKey: seed.familyKey,
      prevSyncKey: null,
    })
    return sortBy(Object.entries((answer.data as { trackz: { [key: string]: TrackDbObj } }).trackz), ([key]) => key)
  }
  const seeded = new Set((await read()).map(([key]) => key))
  return {
    /** By key. */
    all: async () => Object.fromEntries(await read()),
    /** Those that were added since, and not deleted, in the order in which they were begun. */
    added: async () => (await read()).flatMap(([key, track]) => (seeded.has(key) || track.deleteDt ? [] : [track])),
    close: () => device.close(),
  }
}
