import type { Family } from '../server/family/context'

/** No schedule of a device is kept yet. */
export const createSchedules = (): Family['schedules'] => ({ removeMember() {}, removeUser() {} })
