import { randomBytes } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { open, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { HOUR } from '../src/util/date'
import { isValidKey } from '../src/util/dbKey'
import type { Accounts } from './account/accounts'
import type { Backend } from './backend'
import { isMember } from './family/access'
import { guard } from './guard'
import { bearer, json, type Reply, type Route, readBody } from './http/respond'
import { PhotoUse } from './store/photoUse'

const MAX_BYTES = 20 * 1024 * 1024
const URI_SCHEME = 'kuvi.photo.track:'

/** The families' encrypted photos: one folder a family, one file a photo. */
export class Photos {
  readonly use: PhotoUse
  private readonly sweeper: NodeJS.Timeout
  private closed = false

  constructor(
    private readonly dir: string,
    backend: Backend,
  ) {
    mkdirSync(dir, { recursive: true })
    this.use = new PhotoUse(backend.sql, backend.now)
    const sweep = guard(backend.log, 'removing old photos', () => this.sweep())
    this.sweeper = setInterval(sweep, HOUR).unref()
  }

  close(): void {
    this.closed = true
    clearInterval(this.sweeper)
  }

  /** Removes what no record has shown for too long, such as a photo whose app ended before it was saved. */
  async sweep(): Promise<void> {
    for (const entry of await readdir(this.dir, { withFileTypes: true })) {
      if (!entry.isDirectory()) continue
      const familyKey = entry.name
      const names = await readdir(join(this.dir, familyKey))
      if (this.closed) return
      // at once: an upload that ends meanwhile would be taken for the old file
      for (const name of this.use.outdated(familyKey, names)) rmSync(join(this.dir, familyKey, name), { force: true })
    }
  }

  removeFamily(familyKey: string): void {
    if (!isValidKey(familyKey)) return
    rmSync(join(this.dir, familyKey), { recursive: true, force: true })
    this.use.removeFamily(familyKey)
  }

  /** `uri` comes from a record, so from any caregiver: only a photo of this very family is touched. */
  removeByUri(familyKey: string, uri: string): void {
    const file = uri.startsWith(URI_SCHEME) ? this.file(`photo/${uri.slice(URI_SCHEME.length)}`) : undefined
    if (file?.familyKey === familyKey) rmSync(file.path, { force: true })
  }

  /** Where an object lies on the disk; undefined for any name that isn't plainly a family's photo. */
  file(object: string): { familyKey: string; name: string; path: string } | undefined {
    const [root, familyKey, name, rest] = object.split('/')
    if (
      root !== 'photo' ||
      !isValidKey(familyKey) ||
      !name ||
      rest !== undefined ||
      !/^[-_~%a-z0-9][-_~%.a-z0-9]{0,199}$/i.test(name)
    )
      return undefined
    return { familyKey, name, path: join(this.dir, familyKey, name) }
  }

  async write(path: string, content: Buffer): Promise<void> {
    mkdirSync(dirname(path), { recursive: true })
    const part = `${path}.${randomBytes(6).toString('hex')}.part`
    try {
      await writeFile(part, content, { flush: true })
      await rename(part, path)
    } catch (error) {
      // on a full disk, half a photo would take the last room from the records
      await rm(part, { force: true })
      throw error
    }
    // a new file outlives a power cut only once its folder is flushed, too, and a new folder once the one above it is
    await Promise.all([dirname(path), this.dir].map(flushFolder))
  }
}

async function flushFolder(path: string): Promise<void> {
  // Windows can't flush a folder
  if (process.platform === 'win32') return
  const folder = await open(path, 'r')
  await folder.sync().finally(() => folder.close())
}

/** Photo files over HTTP, as the official client's storage part asks for them. */
export function photoRoute(photos: Photos, accounts: Accounts, backend: Backend): Route {
  return async ({ http, method, path, query }) => {
    const match = /^\/v0\/b\/[^/]+\/o(?:\/([^/]*))?$/.exec(path)
    if (!match) return undefined
    const name = match[1] === undefined ? query.get('name') : decode(match[1])
    const file = name === null ? undefined : photos.file(name)
    if (name === null || !file) return refusal(400, 'Invalid object name')
    const uid = accounts.uidOf(bearer(http))
    if (uid === undefined) return refusal(401, 'Sign in first')
    if (!isMember(backend.tree, file.familyKey, uid)) return refusal(403, 'Permission denied')
    if (method === 'POST' || method === 'PUT') {
      const body = await readBody(http, MAX_BYTES + 10_000)
      const content = contentOf(body, String(http.headers['content-type']))
      if (!content) return refusal(400, 'Malformed upload')
      // the family may have been erased while the bytes came in
      if (!isMember(backend.tree, file.familyKey, uid)) return refusal(403, 'Permission denied')
      photos.use.startAnew(file.familyKey, file.name)
      await photos.write(file.path, content)
      return describe(name, file.path)
    }
    // a caregiver's change may have lost, or is still on its way here
    if (method === 'DELETE' && photos.use.isShown(file.familyKey, file.name))
      return refusal(409, 'A record shows this photo')
    const found = await stat(file.path).catch(() => null)
    if (!found)
      return photos.use.hasEnded(file.familyKey, file.name)
        ? refusal(410, 'No record has shown this photo for long')
        : refusal(404, 'Not Found')
    if (method === 'DELETE') {
      await rm(file.path, { force: true })
      return { status: 204 }
    }
    if (method !== 'GET') return refusal(405, 'Method not allowed')
    return query.get('alt') === 'media'
      ? {
          status: 200,
          type: 'application/octet-stream',
          body: await readFile(file.path),
          headers: { 'Cache-Control': 'private, max-age=0' },
        }
      : describe(name, file.path)
  }
}

async function describe(name: string, path: string): Promise<Reply> {
  const { size, mtime } = await stat(path)
  const time = mtime.toISOString()
  return json({
    name,
    bucket: 'kuvi',
    generation: String(mtime.getTime()),
    metageneration: '1',
    contentType: 'application/octet-stream',
    size: String(size),
    timeCreated: time,
    updated: time,
  })
}

/** The bytes of an upload: the body itself, or the second part of one in two parts, the first of which describes it. */
function contentOf(body: Buffer, type: string): Buffer | undefined {
  const boundary = /^multipart\/related;\s*boundary="?([^";]+)"?/i.exec(type)?.[1]
  if (boundary === undefined) return body
  const second = body.indexOf(`\r\n--${boundary}\r\n`)
  const begin = second < 0 ? -1 : body.indexOf('\r\n\r\n', second + boundary.length)
  const end = body.lastIndexOf(`\r\n--${boundary}--`)
  return begin < 0 || end < begin + 4 ? undefined : body.subarray(begin + 4, end)
}

const refusal = (status: number, message: string): Reply => json({ error: { code: status, message } }, status)

function decode(text: string): string | null {
  try {
    return decodeURIComponent(text)
  } catch {
    return null
  }
}
