import { Text } from '~/platform/ui'
import { withTagSecret } from './withTagSecret'

/** Texts that recordings leave out when they are given `tagSecret`. */
export const Secr = { Text: withTagSecret(Text) }
