import { SecretText } from './withTagSecret'

/** Texts that recordings leave out when they are given `tagSecret`. */
export const Secr = { Text: SecretText }
