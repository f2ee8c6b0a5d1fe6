import type { Auth, FileStorage } from '../backend'
import { serviceError } from './error'

const BY_STATUS: { [status: number]: string } = {
  401: 'unauthenticated',
  403: 'unauthorized',
  404: 'object-not-found',
  413: 'quota-exceeded',
}

/** Photo files. Failures have the codes of the hosted service, "storage/retry-limit-exceeded" without a network. */
export function createFiles(bucket: string, auth: Auth): FileStorage {
  async function send(method: string, address: string, body?: Uint8Array): Promise<Response> {
    const token = await auth.currentUser?.getIdToken()
    const headers = {
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
      'Content-Type': 'application/octet-stream',
    }
    const response = await fetch(`${bucket}${address}`, {
      method,
      headers,
      ...(body ? { body: body as Uint8Array<ArrayBuffer> } : {}),
    }).catch((error: Error) => {
      throw serviceError('storage/retry-limit-exceeded', error.message)
    })
    if (!response.ok)
      throw serviceError(`storage/${BY_STATUS[response.status] ?? 'unknown'}`, `answer ${response.status}`)
    return response
  }
  return {
    async put(path, data) {
      await send('POST', `?name=${encodeURIComponent(path)}`, data)
    },
    get: async (path) =>
      new Uint8Array(await (await send('GET', `/${encodeURIComponent(path)}?alt=media`)).arrayBuffer()),
    async delete(path) {
      await send('DELETE', `/${encodeURIComponent(path)}`)
    },
  }
}
