import { FixedRow } from '~/component'
import { useNow } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { duration } from '~/util/format'

/** The sum of an entry's stopwatches, which goes on while one of them runs. */
export function TotalTimeRow({ totalAt }: { totalAt: (nowDt: Date) => number }) {
  const { color } = useUi()
  return (
    <FixedRow
      label="Total Time"
      style={{ backgroundColor: color.whiteSurface, justifyContent: 'space-between' }}
      testID="totalDuration"
      value={duration(totalAt(useNow(1000)))}
    />
  )
}
