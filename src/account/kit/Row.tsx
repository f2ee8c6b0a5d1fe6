import { Caret, LabeledRow, type LabeledRowProps } from '~/component'
import { SecretBody } from '~/component/basic/withTagSecret'
import { View } from '~/platform/ui'
import { Caption } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

export interface RowProps extends LabeledRowProps {
  /** Without it the row only shows something. */
  onPress?: () => unknown
  tagClick?: string | null
  /** At the right end. Children take its place, unless `displayBoth` is set. */
  value?: string | null
  valueColor?: string
  displayBoth?: boolean
  /** False: the value can't be copied. */
  selectable?: boolean
  /** Recordings leave the value out. */
  tagSecret?: boolean
  /** Recordings leave the label out. */
  tagSecretLabel?: boolean
  /** The caret also beside a value or children. */
  arrow?: boolean
  /** A word in front of the caret, e.g. "Off". */
  arrowLabel?: string
}

/** A line of a list: what it is about, its value, and a caret where it leads on. */
export function Row({
  arrow,
  arrowLabel,
  children,
  displayBoth,
  onPress,
  selectable = true,
  tagClick,
  tagSecret,
  tagSecretLabel,
  value,
  valueColor,
  ...row
}: RowProps) {
  const { color } = useUi()
  const hasCaret = onPress && (arrow || (!children && !value))
  const content = (
    <LabeledRow fixedChildren={!value} {...row} tagSecret={tagSecretLabel}>
      {children}
      {value && (!children || displayBoth) ? (
        <SecretBody
          // a span of hours has no room beside its label on the narrowest phones
          numberOfLines={2}
          selectable={selectable}
          style={{ color: valueColor ?? color.kuviBlueWhite, flexShrink: 1, textAlign: 'right' }}
          tagSecret={tagSecret}
        >
          {value}
        </SecretBody>
      ) : null}
      {arrowLabel ? <Caption weight="semiBold">{arrowLabel}</Caption> : null}
      {hasCaret && (
        <View style={{ marginLeft: 10 }}>
          <Caret color={color.kuviBlueWhite} to="right" />
        </View>
      )}
    </LabeledRow>
  )
  const frame = { style: { backgroundColor: color.whiteSurface }, testID: row.testID }
  if (!onPress) return <View {...frame}>{content}</View>
  return (
    <TouchableView {...frame} onPress={() => onPress()} tagClick={tagClick}>
      {content}
    </TouchableView>
  )
}

/** A row that does something, where a plain one leads somewhere. */
export function ButtonRow({ labelStyle, ...props }: Omit<RowProps, 'children'>) {
  const { sansSerifMd } = useUi().style
  // children, though none that show, keep the caret and the value away
  return (
    <Row {...props} labelStyle={[sansSerifMd, { fontSize: 16 }, labelStyle]}>
      {[]}
    </Row>
  )
}
