import type { Platform } from '../../types'
import { browserPlatform } from '..'

declare global {
  var phone: Platform
}

/** The bare phone, for the tests beside this page. */
export async function open(): Promise<void> {
  globalThis.phone = await browserPlatform()
  document.body.dataset.ready = 'true'
}
