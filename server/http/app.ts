import { readFile, stat } from 'node:fs/promises'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { clamp } from '../../src/util/value'
import type { Reply, Route } from './respond'

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}
const COMPRESSED = /^(text\/|application\/(json|manifest|wasm)|image\/(svg|x-icon)|font\/ttf)/

interface File {
  changedMs: number
  content: Promise<Buffer>
  etag: string
  encoded: Map<string, Promise<Buffer>>
}

/** Serves the built app. An address that is no file is a screen of the app, so it gets the start page. */
export function appRoute(dir: string): Route {
  const files = new Map<string, File>()

  async function load(path: string): Promise<File | undefined> {
    const found = await stat(path).catch(() => null)
    if (!found?.isFile()) return undefined
    const known = files.get(path)
    if (known?.changedMs === found.mtimeMs) return known
    const file: File = {
      changedMs: found.mtimeMs,
      content: readFile(path),
      etag: `"${found.size.toString(36)}-${Math.round(found.mtimeMs).toString(36)}"`,
      encoded: new Map(),
    }
    // known from now on: after an update, all phones ask at once, and packing it for each would keep the disk from every save
    files.set(path, file)
    file.content.catch(() => files.delete(path))
    return file
  }

  return async ({ http, method, path }) => {
    if (method !== 'GET' && method !== 'HEAD') return undefined
    const wanted = resolveWithin(dir, path)
    let file = wanted === undefined ? undefined : await load(wanted)
    let type = TYPES[extname(wanted ?? '')] ?? 'application/octet-stream'
    let hashed = /[.-][\w-]{8,}\.\w+$/.test(path) && path.startsWith('/assets/')
    if (!file) {
      // a missing script answered with the start page would fail far from its cause
      if (extname(path)) return { status: 404, type: 'text/plain; charset=utf-8', body: 'Not found' }
      file = await load(join(dir, 'index.html'))
      type = TYPES['.html'] as string
      hashed = false
      if (!file)
        return {
          status: 503,
          type: 'text/plain; charset=utf-8',
          body: 'The app is not built yet: npm start builds it.',
        }
    }
    const headers: Record<string, string> = {
      ETag: file.etag,
      Vary: 'Accept-Encoding',
      'Cache-Control': hashed ? 'public, max-age=31536000, immutable' : 'no-cache',
    }
    if (http.headers['if-none-match'] === file.etag) return { status: 304, headers }
    return encode(file, type, headers, String(http.headers['accept-encoding']))
  }
}

async function encode(file: File, type: string, headers: Record<string, string>, accepted: string): Promise<Reply> {
  const content = await file.content
  const encoding =
    !COMPRESSED.test(type) || content.length < 1000
      ? undefined
      : /\bbr\b/.test(accepted)
        ? 'br'
        : /\bgzip\b/.test(accepted)
          ? 'gzip'
          : undefined
  const reply = { status: 200, type, isShared: true }
  if (!encoding) return { ...reply, headers, body: content }
  let encoded = file.encoded.get(encoding)
  if (!encoded) {
    encoded = encoding === 'br' ? brotli(content) : promisify(gzip)(content, { level: 9 })
    file.encoded.set(encoding, encoded)
  }
  return { ...reply, headers: { ...headers, 'Content-Encoding': encoding }, body: await encoded }
}

/** With a window no larger than the file needs: setting up the usual one takes many times as long as packing a small file. */
function brotli(content: Buffer): Promise<Buffer> {
  const windowBits = clamp(Math.ceil(Math.log2(content.length + 16)), 16, 22)
  return promisify(brotliCompress)(content, {
    params: { [constants.BROTLI_PARAM_QUALITY]: 9, [constants.BROTLI_PARAM_LGWIN]: windowBits },
  })
}

function resolveWithin(dir: string, path: string): string | undefined {
  try {
    const file = normalize(join(dir, decodeURIComponent(path)))
    return file.startsWith(dir + sep) && !file.includes('\0') ? file : undefined
  } catch {
    return undefined
  }
}
