import { recordType, text } from '../fields'

/** Stored under the name shown, a built-in one or one that somebody typed. */
export const toRoutineTrackTypeItem = recordType('ROUTINE', text('routineName'))
export const toParentRoutineTrackTypeItem = recordType('PARENT_ROUTINE', text('routineName'))
