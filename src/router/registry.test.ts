import { expect, test } from 'vitest'
import { registry } from './registry'
import type { ScreenComponent } from './screens'

test('whoever asks for a screen that is on its way waits for it, and a failed one is tried again', async () => {
  const answers = [Promise.reject(new Error('offline')), Promise.resolve<ScreenComponent<object>>(() => null)]
  registry.add({ '/activity': () => answers.shift() ?? Promise.reject(new Error('loaded twice')) })
  for (const status of ['failed', 'ready']) {
    void registry.load('/activity')
    await registry.load('/activity')
    expect(registry.get('/activity').status).toBe(status)
  }
})
