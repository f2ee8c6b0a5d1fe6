import type { Family } from '../server/family/context'

/** No device is subscribed to a family yet. */
export const createPush = (): Family['push'] => ({ removeFamily() {}, unsubscribeUser() {} })
