import { codeOf } from '~/util/toError'
import type { Auth, FileStorage } from '../backend'
import { serviceError } from './error'
import { load } from './http'

const BY_STATUS: { [status: number]: string } = {
  401: 'unauthenticated',
  403: 'unauthorized',
  404: 'object-not-found',
  409: 'object-in-use',
  410: 'object-ended',
  413: 'quota-exceeded',
}

/** As long as a slow line takes to send a photo. A call that never ends would keep all later ones waiting. */
const SILENCE_MS = 5 * 60_000

/**
 * Photo files. Failures have the codes of the hosted service, "storage/retry-limit-exceeded" for all that passes by itself: no network,
 * also for renewing the sign-in or half way through a file, and a back end in trouble.
 */
export function createFiles(bucket: string, auth: Auth): FileStorage {
  const passing = (error: Error): never => {
    throw serviceError('storage/retry-limit-exceeded', error.message)
  }
  async function send(method: string, address: string, body?: Uint8Array): Promise<Uint8Array> {
    const token = await auth.currentUser?.getIdToken().catch(passing)
    const headers = {
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
      'Content-Type': 'application/octet-stream',
    }
    const init = { method, headers, ...(body ? { body: body as Uint8Array<ArrayBuffer> } : {}) }
    const { content, ok, status } = await load(`${bucket}${address}`, init, SILENCE_MS).catch(passing)
    if (ok) return content
    if (status === 429 || status >= 500) return passing(new Error(`answer ${status}`))
    throw serviceError(`storage/${BY_STATUS[status] ?? 'unknown'}`, `answer ${status}`)
  }
  return {
    async put(path, data) {
      await send('POST', `?name=${encodeURIComponent(path)}`, data)
    },
    get: (path) => send('GET', `/${encodeURIComponent(path)}?alt=media`),
    async has(path) {
      try {
        await send('GET', `/${encodeURIComponent(path)}`)
        return true
      } catch (error) {
        if (codeOf(error) === 'storage/object-not-found') return false
        throw error
      }
    },
    async delete(path) {
      await send('DELETE', `/${encodeURIComponent(path)}`)
    },
  }
}
