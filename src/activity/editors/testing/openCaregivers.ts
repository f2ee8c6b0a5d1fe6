import type { Page } from 'playwright-core'
import { openBrowser } from '../../../../test/openBrowser'
import { untilReady } from '../../../../test/untilReady'
import type { Phone } from './page'

/** Whose records the editors are opened for. */
export const profile = { childKey: 'child1', familyKey: 'family1' }

/** The whole app on the phones of two who care for the same baby. */
export async function openCaregivers() {
  const { address, close, complaints, dataDir, newPage } = await openBrowser('editors')
  const join = async () => {
    const page = await newPage()
    await untilReady(page)
    return page
  }
  const [anna, ben] = [await join(), await join()]
  const annaKey = (await phoneOf(anna).call('signUp', 'anna')) as string
  await phoneOf(ben).call('signUp', 'ben')
  await phoneOf(anna).call('createFamily', annaKey, profile.familyKey, profile.childKey)
  await phoneOf(anna).call('call', '/familyInvite/create', {
    email: 'ben@example.org',
    familyKey: profile.familyKey,
    name: 'Ben',
  })
  await phoneOf(ben).call('call', '/familyInvite/join', { familyKey: profile.familyKey, multiFamily: true })
  for (const page of [anna, ben]) {
    await page.goto(`${address}?app`)
    await page.getByText('Not Now').click()
    await page.getByText('Mia').first().waitFor()
  }
  return { anna, ben, close, complaints, dataDir }
}

/** Calls one of the page's own functions. */
export const phoneOf = (page: Page) => ({
  call: <K extends keyof Phone>(name: K, ...args: Parameters<Phone[K]>): Promise<unknown> =>
    page.evaluate(
      ([fn, given]) =>
        (window as unknown as { phone: Record<string, (...all: unknown[]) => unknown> }).phone[fn]?.(...given),
      [name as string, args as unknown[]] as const,
    ),
})
