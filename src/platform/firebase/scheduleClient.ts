import type { Schedule } from '~/commons/reminder/schedule'
import { isObject, isString } from '~/util/value'
import type { Auth } from '../backend'
import { serviceError } from './error'
import { asJson, callJson } from './http'

/** Browsers finish a request of up to 64 kB although its page is closed. */
const MAX_KEEPALIVE_BYTES = 60_000

/** The back end's part in waking a closed app. Fails with "schedule/refused" where asking again wouldn't help. */
export interface ScheduleClient {
  /** What the browser subscribes with. */
  publicKey(): Promise<string>
  /** Gives the ids of the notifications that the back end keeps in line with the records. */
  handIn(schedule: Schedule): Promise<string[]>
  end(endpoint: string): Promise<void>
  /** Told when the back end went back to a copy, which holds an older schedule or none. */
  onWentBack(handler: () => void): () => void
}

export function createScheduleClient(push: string, auth: Auth): Omit<ScheduleClient, 'onWentBack'> {
  async function call(path: string, init: RequestInit): Promise<Record<string, unknown>> {
    const keepalive = new Blob([String(init.body)]).size < MAX_KEEPALIVE_BYTES
    const { status = 0, body } = (await callJson(`${push}/${path}`, { ...init, keepalive })) ?? {}
    if (status === 204) return {}
    if (status === 200 && isObject(body)) return body
    if (status === 400 || status === 413) throw serviceError('schedule/refused', `answer ${status}`, body)
    throw serviceError('schedule/unavailable', "the back end can't be reached")
  }
  return {
    publicKey: async () => String((await call('key', {})).publicKey),
    async handIn(schedule) {
      const { followed } = await call('schedule', asJson(schedule, await auth.currentUser?.getIdToken()))
      return Array.isArray(followed) ? followed.filter(isString) : []
    },
    end: async (endpoint) => void (await call('schedule/end', asJson({ endpoint }))),
  }
}
