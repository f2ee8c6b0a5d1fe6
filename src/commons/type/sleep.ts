import { DAY, MINUTE } from '~/util/date'
import { util } from '../codec'
import { duration } from '../duration'
import { all, field, recordType } from '../fields'
import { stopped } from '../stop'
import type { LoosePart } from '../trackTypeBase'
import type { TrackTypeKey } from '../types'

/** One minute short of a day, from which on it was forgotten. */
export const MAX_SLEEP = DAY - MINUTE

/** The begin of one person's and the end of another's may lie in the wrong order, or a day apart. */
const times: LoosePart = {
  names: ['beginDt', 'endDt'],
  isTorn({ beginDt, endDt }, _, clash) {
    const length = duration(beginDt, endDt) ?? 0
    return clash('beginDt') || clash('endDt') || length < 0 || length >= MAX_SLEEP
  },
}

/** Without an end while it lasts. */
const toSleepType = (key: TrackTypeKey) => recordType(key, all(field('endDt', util.dt), stopped), [times])
export const toSleepTrackTypeItem = toSleepType('SLEEP')
export const toParentSleepTrackTypeItem = toSleepType('PARENT_SLEEP')
