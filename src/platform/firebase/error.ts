import type { ServiceError } from '../backend'

export const serviceError = (code: string, message: string, details?: unknown): ServiceError =>
  Object.assign(new Error(message), { code, ...(details === undefined ? {} : { details }) })
