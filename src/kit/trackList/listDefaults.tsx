import { Activity } from '~/component'
import { Sep } from '~/ui/Sep'
import { Caption } from '~/ui/text'

export const RowSep = () => <Sep />

/** In the place of the rows: that they load, or that there are none. */
export function NoRows({ label, loaded }: { label: string | undefined; loaded: boolean }) {
  if (!loaded) return <Activity accessibilityLabel="Loading" />
  return (
    <Caption center style={{ marginHorizontal: 16, marginVertical: 32 }} testID="emptyList">
      {label}
    </Caption>
  )
}

export const listDefaults = {
  // a screenful at once; then few rows at a time, so that no frame of a scroll takes long
  initialNumToRender: 14,
  keyExtractor: ({ key }: { key: string }) => key,
  maxToRenderPerBatch: 4,
  // lists stand below a header
  safeAreaInset: { top: 'skip' },
  updateCellsBatchingPeriod: 16,
  windowSize: 7,
} as const
