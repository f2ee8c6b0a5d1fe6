import { Caret } from '~/component'
import { View } from '~/platform/ui'
import { Body, Caption } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { toDayLabel, toEntryCount } from './texts'

interface Props {
  dt: Date
  nowDt: Date
  /** Given: a press opens and closes the day. */
  fold?: { entryCount: number; expanded: boolean; onToggle(): void }
}

/** The line above the entries of one day. */
export function DateHeading({ dt, fold, nowDt }: Props) {
  const { color } = useUi()
  const label = (
    <Body accessibilityRole={fold ? undefined : 'header'} style={{ flex: 1 }} weight="semiBold">
      {toDayLabel(dt, nowDt)}
    </Body>
  )
  if (!fold) return <View style={row}>{label}</View>
  return (
    <TouchableView
      accessibilityState={{ expanded: fold.expanded }}
      onPress={fold.onToggle}
      style={[row, { touchColor: color.grayLight }]}
      testID="day"
    >
      {label}
      <Caption>{toEntryCount(fold.entryCount)}</Caption>
      <Caret color={color.kuviBlueWhite} to={fold.expanded ? 'up' : 'down'} />
    </TouchableView>
  )
}

const row = { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: 48, paddingHorizontal: 16 } as const
