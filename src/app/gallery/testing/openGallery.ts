import type { BrowserContextOptions } from 'playwright-core'
import { openBrowser } from '../../../../test/openBrowser'

/** The gallery by itself, on as many phones as are asked for. */
export async function openGallery() {
  const { close, complaints, newPage } = await openBrowser('gallery')
  return {
    close,
    complaints,
    async open(query?: string, options?: BrowserContextOptions) {
      const page = await newPage(query, options)
      await page.getByTestId('screenScrollView').waitFor()
      return page
    },
  }
}
