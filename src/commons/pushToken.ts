/**
 * Begins the token of a device whose push messages lie in the tree database, as on hosted services, where nothing of ours has a
 * WebSocket. No other token has it.
 */
export const IN_DATABASE = '~'

/** What such a device hasn't read yet: <family>/<message>. */
export const inboxOf = (userKey: string, token: string): string => `userz/${userKey}/messagez/${token}`
