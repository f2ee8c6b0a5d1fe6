import { MultiImage } from '~/component'
import { shadow } from '~/component/basic/shadow'
import { Text, View } from '~/platform/ui'
import type { Style } from '~/ui/style'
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
  const { color, fontFamily } = ui
  const text = { color: color.kuviBlueWhite }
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
        <Text numberOfLines={1} style={[text, { fontFamily: fontFamily.serifLt, fontSize: 18, lineHeight: 24 }]}>
          {trailing}
        </Text>
        <Text numberOfLines={1} style={[text, { fontFamily: fontFamily.sansSerif, fontSize: 14, lineHeight: 20 }]}>
          {last}
        </Text>
      </View>
      <SectionPull {...figure} />
    </View>
  )
}

function SectionPull({ lastTotal, lastTotalLabel, lastTotalUnit }: Omit<TrackPreviewProps, 'getImageProps'>) {
  const ui = useUi()
  if (!lastTotal) return null
  const text = { color: ui.color.kuviBlueWhite, fontFamily: ui.fontFamily.serifLt }
  return (
    <View style={{ alignItems: 'center', marginLeft: 8 }}>
      <View style={{ flexDirection: 'row' }}>
        <Text style={[text, { fontSize: 40, lineHeight: 44 }]}>{lastTotal}</Text>
        {lastTotalUnit ? (
          <Text style={[text, { fontSize: 13, marginLeft: 2, marginTop: 8 }]}>{lastTotalUnit}</Text>
        ) : null}
      </View>
      {lastTotalLabel ? <Text style={[text, { fontSize: 13, lineHeight: 16 }]}>{lastTotalLabel}</Text> : null}
    </View>
  )
}

const card = {
  alignItems: 'center',
  borderRadius: 22,
  borderWidth: 1,
  flexDirection: 'row',
  height: 96,
  marginBottom: 20,
  paddingHorizontal: 12,
  width: 284,
} as const
const icon = { alignSelf: 'flex-start', height: 70, marginTop: 12, width: 70 } as const
