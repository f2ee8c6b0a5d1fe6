import type { Family } from '../server/family/context'

/** No mail is sent from here yet; an invitation waits for whoever signs up with its address. */
export const createMailer = (): Family['mailer'] => ({ send: async () => {}, forget() {} })
