import { mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { CRC32C } from '@google-cloud/storage'
import { json, type Reply, type Route, readBody } from '../../server/http/respond'
import { contentOf } from '../../server/photo/route'

/** The file storage as the official SDK for servers asks for it. Each object is a file in the folder. */
export const fileStorage =
  (dir: string): Route =>
  async ({ http, method, path, query }) => {
    const match = /^(?:\/upload\/storage\/v1)?\/b\/kuvi\/o(?:\/([^/]*))?$/.exec(path)
    if (!match) return undefined
    const name = match[1] === undefined ? query.get('name') : decodeURIComponent(match[1])
    if (name === null) return json({ items: list(dir, query.get('prefix') ?? '') })
    const file = join(dir, name)
    if (method === 'POST') {
      const content = contentOf(await readBody(http, 32e6), String(http.headers['content-type'])) ?? Buffer.of()
      mkdirSync(dirname(file), { recursive: true })
      writeFileSync(file, content)
      const crc32c = new CRC32C()
      crc32c.update(content)
      return json({ ...describe(dir, name), crc32c: crc32c.toString() })
    }
    const found = describe(dir, name)
    if (!found) return refusal(404)
    const wanted = query.get('ifGenerationMatch')
    if (wanted !== null && wanted !== found.generation) return refusal(412)
    if (method === 'DELETE') {
      rmSync(file)
      return { status: 204 }
    }
    return query.get('alt') === 'media' ? { status: 200, body: await readFile(file) } : json(found)
  }

const list = (dir: string, prefix: string) =>
  readdirSync(dir, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.startsWith(prefix) && statSync(join(dir, name)).isFile())
    .sort()
    .map((name) => describe(dir, name))

function describe(dir: string, name: string) {
  const found = statSync(join(dir, name), { bigint: true, throwIfNoEntry: false })
  return found && { name, generation: String(found.mtimeNs), size: String(found.size), updated: found.mtime }
}

const refusal = (code: number): Reply => json({ error: { code, message: 'refused' } }, code)
