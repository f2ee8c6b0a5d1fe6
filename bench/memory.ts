/** What the app holds on to, for somebody who never closes it. */
import type { CDPSession } from 'playwright-core'
import type { Figure } from './figure'
import { openAndClose } from './presses'
import { stage, YEAR } from './stage'

const EDITORS = 200
/**
 * Until then the browser turns what runs often into machine code: most of the 1.5 MB that the first 200 add. Later, code takes no more.
 * What still grows then are the logs for the developer pages, up to their full length: 1.3 MB after some 2500 editors.
 */
const UNCOUNTED = 200

export async function memoryFigures(): Promise<Figure[]> {
  const phone = await stage.phoneWith(YEAR)
  const session = await phone.page.context().newCDPSession(phone.page)
  const after = async (editors: number) => {
    for (let i = 0; i < editors; i++) await openAndClose(phone)
    await phone.page.waitForTimeout(1500)
    return held(session)
  }
  const [before, later] = [await after(UNCOUNTED), await after(EDITORS)]
  const level = (what: string, of: keyof typeof before, unit: Figure['unit']): Figure => ({
    what,
    measured: { median: later[of] },
    unit,
    beside: { what: 'before them', value: before[of] },
    atMost: 1.1,
  })
  return [
    level(`memory after ${EDITORS} editors opened and closed`, 'megabytes', 'MB'),
    level('  elements', 'nodes', ''),
    level('  listeners', 'jsEventListeners', ''),
  ]
}

async function held(session: CDPSession) {
  // what the first one frees may have held more
  for (let i = 0; i < 2; i++) await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return { megabytes: usedSize / 1e6, ...(await session.send('Memory.getDOMCounters')) }
}
