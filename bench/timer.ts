/** What a running timer costs on the home screen, where it may stand all night. */
import { fileURLToPath } from 'node:url'
import { MINUTE } from '../src/util/date'
import type { Phone } from '../test/browser'
import { runningSleep, seedFamily } from '../test/seed'
import type { Figure } from './figure'
import { logIn, withNewPhone } from './phones'
import { stage } from './stage'

const MINUTES = 3

export async function timerFigures(): Promise<Figure[]> {
  const url = await stage.url()
  const { email } = await seedFamily({ url, email: 'timer@home.test', days: 14, more: [runningSleep(20)] })
  return withNewPhone(async (phone) => {
    await phone.page.addInitScript({ path: fileURLToPath(new URL('./redraws.js', import.meta.url)) })
    await phone.page.clock.install()
    await logIn(phone, url, email)
    const shown = await watch(phone)
    if (!shown.digits) throw new Error('the timer stands still')
    await phone.page.evaluate('redraws.hide()')
    const hidden = await watch(phone)
    return [
      {
        what: 'a running timer: changes beside figures and bars',
        measured: { median: shown.others },
        unit: '',
        atMost: 0,
      },
      { what: '  figures and bars changed a minute', measured: { median: shown.digits / MINUTES }, unit: '' },
      { what: '  components run a minute', measured: { median: shown.components / MINUTES }, unit: '' },
      {
        what: '  changes and components run while the page is hidden',
        measured: { median: hidden.digits + hidden.others + hidden.components },
        unit: '',
        atMost: 0,
      },
    ]
  })
}

/** The home screen counts in minutes, so the page's clock is turned. */
async function watch({ page }: Phone): Promise<{ digits: number; others: number; components: number }> {
  const pass = async (minutes: number) => {
    for (let i = 0; i < minutes; i++) {
      await page.clock.runFor(MINUTE)
      await page.waitForTimeout(500)
    }
    return page.evaluate<Awaited<ReturnType<typeof watch>>>('redraws.take()')
  }
  // what the start, or the hiding, has left to do
  await pass(2)
  return pass(MINUTES)
}
