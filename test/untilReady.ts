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

const howFar = async () => ({
  text: document.body.textContent.slice(0, 500),
  lastFiles: performance
    .getEntriesByType('resource')
    .slice(-20)
    .map(({ name }) => name.replace(/.*\//, '')),
  worker: navigator.serviceWorker.controller?.state,
  locks: await navigator.locks.query(),
  databases: await indexedDB.databases(),
})
