import { Segmented } from '~/component'
import type { ChoiceValue } from '~/component/choice/data'
import type { SegmentedProps } from '~/component/choice/Segmented'
import { View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'

/** The choice at the head of an editor that says which rows follow. */
export function ModeRow<V extends ChoiceValue>(props: SegmentedProps<V>) {
  const { color } = useUi()
  return (
    <View style={{ backgroundColor: color.whiteSurface, paddingHorizontal: 16, paddingVertical: 12 }}>
      <Segmented {...props} style={{ minHeight: 48 }} />
    </View>
  )
}
