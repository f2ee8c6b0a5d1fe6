/** The records that a phone's own database holds, by key, as they are stored. */
import type { Page } from 'playwright-core'
import type { TrackDbObj } from '../src/commons/types'

export async function storedRecords(page: Page): Promise<Record<string, TrackDbObj>> {
  // only the app's worker can read the files while it runs, so it is asked as the app asks it
  const worker = page.workers().find((each) => each.url().includes('sqlite'))
  const values = await worker?.evaluate(
    () =>
      new Promise<string[]>((resolve) => {
        const { onmessage, postMessage } = self
        self.postMessage = (answer: { id: unknown; result: { values: string[] } }) =>
          answer.id === 'test' ? resolve(answer.result.values) : postMessage.call(self, answer)
        const statement = { sql: 'select json_object(key, json(json)) from trackz', params: [] }
        onmessage?.call(
          self,
          new MessageEvent('message', { data: { id: 'test', body: { call: 'run', db: 'kuvi', statement } } }),
        )
      }),
  )
  return Object.assign({}, ...(values ?? []).map((text) => JSON.parse(text)))
}
