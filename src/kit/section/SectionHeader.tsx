/*
 * Draws the large pressable line of a card: an icon, a column with the main text and either a
 * graph or a caption, and at the end a big figure from SectionPull. While loading, only the empty
 * icon box remains and presses are disabled. What a press does is left to the caller.
 */
import { MultiImage } from '~/component'
import { View } from '~/platform/ui'
import type { GetImageProps, SectionHeader as HeaderData } from '~/track/types'
import type { ColorKey } from '~/ui/palette'
import type { Style } from '~/ui/style'
import { Caption, Heading, Title } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { LabeledGraph } from '../detail'

export interface SectionHeaderProps extends Omit<HeaderData, 'lastItem'> {
  colorKey?: ColorKey
  /**
   * Without it no room is kept for an icon, except while loading, when it isn't yet known whether
   * one will come.
   */
  getImageProps?: GetImageProps
  loading?: boolean
  onPress?: () => void
  tagBase: string
  trailingStyle?: Style
  style?: Style
}

/** The large line of a card: what happened last, or what runs now. */
export function SectionHeader({
  getImageProps,
  loading,
  onPress,
  style,
  tagBase,
  trailingStyle,
  ...header
}: SectionHeaderProps) {
  const ui = useUi()
  // `header` stays whole after this, since SectionPull takes its three total fields from it.
  const { colorKey, empty, error, last, lastGraph, trailing } = header
  // An empty header still takes presses, but shows no touch colour. The caller's `style` comes
  // last so that it can override the row's padding.
  return (
    <TouchableView
      disabled={loading}
      onPress={onPress}
      style={[row, { touchColor: empty ? 'transparent' : ui.color.grayLight }, style]}
      tagClick={`activity_section_head_${tagBase}`}
      testID="head"
    >
      {(loading || getImageProps) && (
        <View style={icon}>
          {!loading && getImageProps && <MultiImage imageProps={getImageProps(ui)} style={icon} />}
        </View>
      )}
      {!loading && (
        <>
          <View style={column}>
            <Title lineHeight={24} style={trailingStyle}>
              {trailing}
            </Title>
            {lastGraph ? (
              <LabeledGraph color={colorKey && ui.color[colorKey]} error={error} label={last} value={lastGraph} />
            ) : (
              last && <Caption lineHeight={20}>{last}</Caption>
            )}
          </View>
          <SectionPull {...header} />
        </>
      )}
    </TouchableView>
  )
}

/** The figure that matters most, large enough to read in passing. */
function SectionPull({
  lastTotal,
  lastTotalLabel,
  lastTotalUnit,
}: Pick<SectionHeaderProps, 'lastTotal' | 'lastTotalLabel' | 'lastTotalUnit'>) {
  // The unit and the label belong to the figure, so without it neither is shown.
  if (!lastTotal) return null
  return (
    <View style={{ alignItems: 'center', flexShrink: 0, marginLeft: 8 }}>
      <View style={{ flexDirection: 'row' }}>
        <Heading lineHeight={50} maxFontSizeMultiplier={1.1} numberOfLines={1} size={46}>
          {lastTotal}
        </Heading>
        {lastTotalUnit && (
          <Title size={13} style={{ marginLeft: 2, marginTop: 10 }}>
            {lastTotalUnit}
          </Title>
        )}
      </View>
      {lastTotalLabel && (
        <Title numberOfLines={1} size={14}>
          {lastTotalLabel}
        </Title>
      )}
    </View>
  )
}

/**
 * With the 80 high icon box, the padding gives 80 + 2 × 26 = 132 while loading, the same height as
 * the blank block in RowsSection. Change them together, or cards will differ in height while they
 * load.
 */
const row = {
  alignItems: 'center',
  flexDirection: 'row',
  flexWrap: 'wrap',
  paddingLeft: 8,
  paddingRight: 12,
  paddingVertical: 26,
} as const
const icon = { alignSelf: 'flex-start', height: 80, width: 80 } as const
// on a zoomed page the parts go below each other before a word has to break
const column = { flexBasis: 72, flexGrow: 1, marginLeft: 8, minWidth: 'auto' } as const
