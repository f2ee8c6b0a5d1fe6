/*
 * Draws a card with a picture, two lines of text and, if there is one, a large figure at the end.
 * Props that TrackPreview doesn't name itself are handed on to SectionPull as the figure. The
 * caller's style is applied last, so its margins win over those of the card.
 */
import { MultiImage } from '~/component'
import { shadow } from '~/component/basic/shadow'
import { View } from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Caption, Heading, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import type { TrackPreviewProps } from './samples'

/** An entry as a card of its own. */
export function TrackPreview({
  getImageProps,
  last,
  style,
  trailing,
  ...figure
}: TrackPreviewProps & { style?: Style }) {
  const ui = useUi()
  const { color } = ui
  return (
    <View
      style={[
        card,
        { backgroundColor: color.whiteSurface, borderColor: color.grayLight },
        ui.config.dark && { borderColor: color.surface },
        shadow(ui, 0.08, 4, 10),
        style,
      ]}
    >
      <MultiImage imageProps={getImageProps(ui)} style={icon} />
      <View style={{ flex: 1, marginLeft: 8, minWidth: 0 }}>
        <Title lineHeight={24} numberOfLines={1}>
          {trailing}
        </Title>
        <Caption lineHeight={20} numberOfLines={1}>
          {last}
        </Caption>
      </View>
      <SectionPull {...figure} />
    </View>
  )
}

function SectionPull({ lastTotal, lastTotalLabel, lastTotalUnit }: Omit<TrackPreviewProps, 'getImageProps'>) {
  // An empty or zero total leaves out its unit and label too, and the texts take up the room.
  if (!lastTotal) return null
  return (
    <View style={{ alignItems: 'center', marginLeft: 8 }}>
      <View style={{ flexDirection: 'row' }}>
        <Heading lineHeight={44} size={40}>
          {lastTotal}
        </Heading>
        {lastTotalUnit ? (
          <Title size={13} style={{ marginLeft: 2, marginTop: 8 }}>
            {lastTotalUnit}
          </Title>
        ) : null}
      </View>
      {lastTotalLabel ? (
        <Title lineHeight={16} size={13}>
          {lastTotalLabel}
        </Title>
      ) : null}
    </View>
  )
}

/**
 * The width is fixed, so long texts are cut to one line instead of widening the card.
 */
const card = {
  alignItems: 'center',
  borderRadius: 22,
  borderWidth: 1,
  flexDirection: 'row',
  minHeight: 96,
  marginBottom: 20,
  paddingHorizontal: 12,
  width: 284,
} as const
/**
 * Kept at the top while the rest of the card is centred: 12 + 70 = 82 fits within the least height
 * of 96.
 */
const icon = { alignSelf: 'flex-start', height: 70, marginTop: 12, width: 70 } as const
