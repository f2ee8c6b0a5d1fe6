import { named } from '~/client/log'
import { platform } from '~/platform'

const log = named('native/openURL')

/** A failure only leaves a line in the log: no app may be there for the address. */
export const openURL = (url: string): Promise<void> =>
  platform.host.openURL(url).catch((error) => log.warn(`openURL('${url}')`, error))
