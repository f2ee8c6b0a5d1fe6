import type { Platform } from '../../types'
import { browserPlatform } from '..'

declare global {
  var phone: Platform
}

// the bare phone, for the tests beside this page
globalThis.phone = await browserPlatform()
document.body.dataset.ready = 'true'
