import type { Page } from 'playwright-core'

/** Waits for the phone of a page that tests open by itself. One that gets none says how far its start has come. */
export async function untilReady(page: Page): Promise<void> {
  if (!(await isThere(page, 'loaded', 20_000))) {
    // Chromium seldom leaves files unanswered that go through the service worker. The app's own page then asks to open it again
    console.log('opened again, since the page has only', await reached(page))
    await page.reload()
  }
  if (!(await isThere(page, 'ready'))) throw new Error(`${page.url()} isn’t ready, and has ${await reached(page)}`)
}

const isThere = (page: Page, mark: 'loaded' | 'ready', timeout = 60_000) =>
  page.waitForSelector(`body[data-${mark}]`, { state: 'attached', timeout }).then(
    () => true,
    (error: Error) => {
      if (error.name !== 'TimeoutError') throw error
      return false
    },
  )

const reached = async (page: Page): Promise<string> => {
  const silence = new Promise((resolve) => setTimeout(resolve, 10_000, 'nothing, not even an answer'))
  return JSON.stringify(await Promise.race([page.evaluate(howFar).catch(String), silence]))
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
