import { util } from '../codec'
import { field, recordType } from '../fields'

/** Without an end while it lasts. */
export const toSleepTrackTypeItem = recordType('SLEEP', field('endDt', util.dt))
export const toParentSleepTrackTypeItem = recordType('PARENT_SLEEP', field('endDt', util.dt))
