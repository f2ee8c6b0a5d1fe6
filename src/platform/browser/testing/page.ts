import type { Platform } from '../../types'
import { browserPlatform } from '..'

declare global {
  var phone: Platform
}

/** The bare phone, for the tests beside this page. */
export async function open(): Promise<void> {
  globalThis.phone = await browserPlatform(async () => (await import('~/widget/outsideLook')).outsideLook)
  document.body.dataset.ready = 'true'
}
