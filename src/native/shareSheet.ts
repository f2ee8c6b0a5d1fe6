import type { ShareResult } from '~/platform'
import type { Logger } from '~/util/log'

/** A share sheet that can't be shown counts as closed without sharing; every other failure is the caller's. */
export async function shareSheet(log: Logger, share: () => Promise<ShareResult>): Promise<ShareResult> {
  try {
    return await share()
  } catch (error) {
    if (!(error instanceof Error) || error.message !== 'share sheet error') throw error
    log.error(error)
    return { activityType: null, complete: false }
  }
}
