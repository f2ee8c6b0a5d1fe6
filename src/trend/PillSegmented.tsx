import { tagClick as countClick } from '~/client/tag'
import { Caret, InfoButton } from '~/component'
import { chooseByArrows, radioStop } from '~/component/choice/radioKeys'
import { showSelectDialog } from '~/platform/ui'
import { Row } from '~/ui/Row'
import { useUi } from '~/ui/uiConfig'

interface Props {
  data: readonly { value: string; label: string; labelDetail: string }[]
  value: string
  onChange(value: string): void
  /** A choice is counted under this name and its value. */
  tagClick: string
}

/** The periods side by side, small enough for a header. */
export function PillSegmented({ data, onChange, tagClick, value }: Props) {
  const { color } = useUi()
  const filled = { backgroundColor: color.kuviBlueSurface2, color: color.whiteWhite }
  const stop = radioStop(data.map((item) => item.value === value))
  return (
    <Row {...{ onKeyDown: chooseByArrows }} accessibilityLabel="Period" accessibilityRole="radiogroup" gap={4}>
      {data.map((item, index) => {
        const checked = item.value === value
        return (
          <InfoButton
            accessibilityLabel={item.labelDetail}
            accessibilityRole="radio"
            accessibilityState={{ checked }}
            disabled={false}
            focusable={index === stop}
            hitSlop={slop}
            key={item.value}
            label={item.label}
            onPress={checked ? undefined : () => onChange(item.value)}
            style={[pill, checked && filled]}
            tagClick={`${tagClick}_${item.value}`}
            testID={`period_${item.value}`}
          />
        )
      })}
    </Row>
  )
}

/** The chosen period alone; a press asks for another. */
export function PillSegmentedSmall({ data, onChange, tagClick, value }: Props) {
  const { color } = useUi()
  const chosen = data.find((item) => item.value === value)
  const choose = async () => {
    const item = data[(await showSelectDialog(data.map(({ labelDetail }) => labelDetail))) ?? -1]
    if (!item) return
    countClick(`${tagClick}_${item.value}`)
    onChange(item.value)
  }
  return (
    <InfoButton
      accessibilityLabel={`Period: ${chosen?.label}, ${chosen?.labelDetail}`}
      hitSlop={slop}
      icon={<Caret color={color.kuviBlueWhite} to="down" />}
      label={chosen?.label}
      onPress={choose}
      style={[pill, { flexDirection: 'row-reverse', gap: 4 }]}
      tagClick={tagClick}
      testID="period"
    />
  )
}

const slop = { bottom: 8, left: 2, right: 2, top: 8 }
const pill = { minHeight: 28, minWidth: 42, paddingHorizontal: 6, paddingVertical: 2 } as const
