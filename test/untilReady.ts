import type { Page } from 'playwright-core'

/** Waits for the phone of a page that tests open by itself. */
export async function untilReady(page: Page): Promise<void> {
  await page.waitForSelector('body[data-ready]', { state: 'attached' }).catch(async (cause) => {
    const errors = await page.pageErrors()
    throw new Error(`${page.url()} isn’t ready: ${errors.join('; ') || 'it tells of no error'}`, { cause })
  })
}
