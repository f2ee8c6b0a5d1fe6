/** What all measurements of one run share, since it takes long to make: the back end with its families, and phones that hold their records. */
import { fileURLToPath } from 'node:url'
import { Phone } from '../test/browser'
import { logIn, startPhones } from './phones'
import { startFamilies } from './startFamilies'

export const FEW = 1_000
export const YEAR = 10_000
export const MANY = 100_000
/** A phone that isn't new. */
export const SLOW = 4

const appDir = process.env.APP_DIR ?? fileURLToPath(new URL('../dist', import.meta.url))
const phones = startPhones()
const kept = new Map<string, Phone>()
const backEnds = new Map<string, ReturnType<typeof startFamilies>>()

function urlOf(folder: string, sizes: readonly number[]): Promise<string> {
  const name = `${folder} ${sizes}`
  const backEnd = backEnds.get(name) ?? startFamilies({ port: 0, appDir: folder, sizes })
  backEnds.set(name, backEnd)
  return backEnd.then(({ url }) => url)
}

export const stage = {
  /** The app's address. The largest family has a back end of its own, for which only those wait who need it. */
  url: (size = YEAR): Promise<string> => urlOf(appDir, size === MANY ? [MANY] : [FEW, YEAR]),
  /** The address of another build. */
  serve: (folder: string): Promise<string> => urlOf(folder, []),

  /** A caregiver's phone at full speed, at rest on the home screen. */
  async phoneWith(size: number, user = 'anna'): Promise<Phone> {
    const [url, email] = [await stage.url(size), `${user}${size}@home.test`]
    const known = kept.get(email)
    const phone = known ?? (await phones.create())
    kept.set(email, phone)
    if (known) await untilFree(phone, url)
    await (known ? restart(phone, url) : logIn(phone, url, email))
    return phone
  },

  /** Closes the app on every phone, so that none of them works beside the next measurement. */
  async clear(): Promise<void> {
    for (const [email, { page }] of kept) {
      // a new page has also forgotten how slow the phone was
      const blank = await page.context().newPage()
      blank.setDefaultTimeout(120_000)
      await page.close()
      kept.set(email, new Phone(blank))
    }
  },
  async close(): Promise<void> {
    await phones.close()
    await Promise.all([...backEnds.values()].map(async (backEnd) => (await backEnd).stop()))
  },
}

/** A page that was closed holds the records a moment longer, and the app would say that it is open in another tab. */
async function untilFree({ page }: Phone, url: string): Promise<void> {
  await page.goto(`${url}/icon.svg`)
  await page.evaluate(async () => {
    for (const { name = '' } of (await navigator.locks.query()).held ?? [])
      await navigator.locks.request(name, () => {})
  })
}

/** Starts the app anew, and settles once it has shown the home screen and left its records alone for a second. */
export async function restart(phone: Phone, url = phone.page.url()): Promise<void> {
  await phone.page.goto(url)
  await phone.at('item').waitFor()
  await phone.page.waitForFunction('bench.used < Date.now() - 1000')
}
