import type { Page } from 'playwright-core'

/** Waits for the phone of a page that tests open by itself. One that gets none says how far its start has come. */
export async function untilReady(page: Page): Promise<void> {
  try {
    await page.waitForSelector('body[data-ready]', { state: 'attached' })
  } catch (cause) {
    const reached = await Promise.race([
      page.evaluate(howFar).catch(String),
      new Promise((resolve) => setTimeout(resolve, 10_000, 'nothing, not even an answer')),
    ])
    throw new Error(`${page.url()} isn’t ready, and has ${JSON.stringify(reached)}`, { cause })
  }
}

/** Each by itself, since one that never answers may be the reason. */
const howFar = async () => {
  const orSilence = <T>(answer: Promise<T>) =>
    Promise.race([answer.catch(String), new Promise((resolve) => setTimeout(resolve, 2000, 'no answer'))])
  const [databases, locks, caches] = await Promise.all([
    orSilence(indexedDB.databases()),
    orSilence(navigator.locks.query()),
    orSilence(self.caches.keys()),
  ])
  return {
    text: document.body.textContent.slice(0, 500),
    lastFiles: performance
      .getEntriesByType('resource')
      .slice(-20)
      .map(({ name }) => name.replace(/.*\//, '')),
    worker: navigator.serviceWorker.controller?.state,
    databases,
    locks,
    caches,
  }
}
