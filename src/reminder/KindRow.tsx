import type { ReactNode } from 'react'
import { type ImageLayers, MultiImage } from '~/component'
import { View } from '~/platform/ui'
import { Caption, Title } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

interface Props extends Omit<TouchableViewProps, 'children'> {
  imageProps: ImageLayers
  label: string
  /** Below the label, each where it isn't empty. */
  name?: string | null
  detail?: string
  /** At the right end, within the row's press. */
  children?: ReactNode
}

/** A reminder, or a kind of them, as a row: icon, label and what there is to say of it. */
export function KindRow({ children, detail, imageProps, label, name, style, ...touch }: Props) {
  const { color } = useUi()
  const look = [row, { backgroundColor: color.whiteSurface }, style]
  const content = (
    <>
      <MultiImage imageProps={imageProps} style={icon} />
      <View style={texts}>
        <Title numberOfLines={1}>{label}</Title>
        {name ? <Caption weight="medium">{name}</Caption> : null}
        {detail ? <Caption>{detail}</Caption> : null}
      </View>
      {children}
    </>
  )
  if (!touch.onPress) return <View style={look}>{content}</View>
  return (
    <TouchableView {...touch} style={[look, { touchColor: color.grayLight }]}>
      {content}
    </TouchableView>
  )
}

const row = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 12,
  minHeight: 72,
  paddingHorizontal: 16,
  paddingVertical: 12,
} as const
const icon = { height: 40, width: 40 } as const
const texts = { flex: 1, gap: 2, minWidth: 0 } as const
