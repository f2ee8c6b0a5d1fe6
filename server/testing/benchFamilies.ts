import { join } from 'node:path'
import { Backend } from '../backend'
import { PhotoUse } from '../store/photoUse'

/** Fills a server's folder with families of one member each, recorded yesterday. */
export async function storeBenchFamilies(dataDir: string, families: number, records: number): Promise<void> {
  const backend = new Backend(join(dataDir, 'kuvi.db'), () => Date.now() - 86_400_000)
  // with its index, for which the first start would read all records
  new PhotoUse(backend.sql, backend.now)
  for (let f = 0; f < families; f++)
    backend.atomic(() => {
      const [family, user] = [`family${f}`, `user${f}`]
      backend.tree.update({
        [`familyz/${family}`]: { userKey: user, userKeyz: { [user]: true } },
        [`userz/${user}/familyKeyz/${family}`]: true,
      })
      for (let r = 0; r < records; r++) {
        const etag = `e${r}`
        const record = {
          type: 'FEED',
          feedType: 'BOTTLE',
          beginDt: 1.7e12 + r * 60_000,
          updateDt: 1.7e12,
          etag,
          childKey: 'child',
          userKey: user,
          createUserKey: user,
          bottleVolume: '120 ml',
          note: 'as usual, a bit sleepy',
        }
        backend.records.put(
          family,
          `record${r}`,
          { json: JSON.stringify(record), changedDt: 1.7e12, etag, createUserKey: user, deleted: false },
          'child',
        )
      }
    })
  await backend.close()
}
