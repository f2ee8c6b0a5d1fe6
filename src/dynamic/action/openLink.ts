import { named } from '~/client/log'
import { linkingPrefixes } from '~/native/navLink'
import { platform } from '~/platform'

const log = named('dynamic/link')
const SCHEMES = ['http:', 'https:', 'mailto:', 'tel:', 'sms:', ...linkingPrefixes.map((each) => new URL(each).protocol)]

/** A document's link. Any other scheme could run code in the app, or hand something to whichever program takes it. */
export async function openLink(given: string): Promise<void> {
  try {
    const url = URL.canParse(given) ? new URL(given) : undefined
    if (url && SCHEMES.includes(url.protocol) && (await platform.host.canOpenURL(url.href)))
      await platform.host.openURL(url.href)
    else log.warn('Unsupported URL', given)
  } catch (error) {
    log.warn('Failed to open URL', given, error)
  }
}
