/** What keeps somebody with a screen reader or a keyboard from using a screen. */
import axe from 'axe-core'
import type { Page } from 'playwright-core'

/** The serious faults of what the page shows now, one line each: `expect(await accessibilityFaults(page)).toEqual([])`. */
export async function accessibilityFaults(page: Page): Promise<string[]> {
  await standStill(page)
  await page.evaluate(axe.source)
  const { violations } = await page.evaluate(() =>
    // the palette fixes the colours
    (window as typeof window & { axe: typeof axe }).axe.run({ rules: { 'color-contrast': { enabled: false } } }),
  )
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes.map(({ html }) => `${id}: ${html.replace(/ (class|style)="[^"]*"/g, '').slice(0, 160)}`),
    )
}

/** While one screen slides over another, both can be reached. A running timer changes only text, which doesn't count. */
const standStill = (page: Page) =>
  page.evaluate(`new Promise((resolve) => {
    let timer = setTimeout(resolve, 300)
    setTimeout(resolve, 5000)
    new MutationObserver(() => {
      clearTimeout(timer)
      timer = setTimeout(resolve, 300)
    }).observe(document.body, { attributes: true, subtree: true })
  })`)
