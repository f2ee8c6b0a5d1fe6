import { Sep } from '~/ui/Sep'

/** Between two runs of `Rows`: some room, and the line above the second. */
export const Gap = ({ height = 20 }: { height?: number }) => <Sep style={{ marginTop: height }} />
