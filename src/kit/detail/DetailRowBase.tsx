import type { ReactNode } from 'react'
import { Caret, MultiImage } from '~/component'
import { View, type ViewProps } from '~/platform/ui'
import type { GetImageProps } from '~/track/types'
import { Sep, type SepProps } from '~/ui/Sep'
import { flattenStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'

export interface DetailRowBaseProps extends Omit<ViewProps, 'style'> {
  /** Icon and caret stay beside the first line of a row that grows. */
  alignTop?: boolean
  error?: boolean
  getImageProps?: GetImageProps | null
  hideArrow?: boolean
  /** What the icon shows, where the texts beside it don't say so. */
  iconLabel?: string
  /** Its height is the icon's size. */
  iconStyle?: Style
  /** Its height, or least height, is that of the first line. */
  style?: Style
  children?: ReactNode
}

/** The frame of every record in a list: icon, content, caret. */
export function DetailRowBase({
  alignTop,
  children,
  error,
  getImageProps,
  hideArrow,
  iconLabel,
  iconStyle,
  style,
  ...props
}: DetailRowBaseProps) {
  const ui = useUi()
  const { height, minHeight } = flattenStyle(style) ?? {}
  const rowHeight = Number(height ?? minHeight ?? 60)
  const size = Number(flattenStyle(iconStyle)?.height ?? 40)
  const beside = (part: number) =>
    alignTop ? ({ alignSelf: 'flex-start', marginVertical: (rowHeight - part) / 2 - 4 } as const) : null
  const imageProps = getImageProps?.(ui)
  return (
    <View {...props} style={[row, { minHeight: rowHeight }, style]}>
      {imageProps && (
        <MultiImage
          accessibilityLabel={iconLabel}
          imageProps={imageProps}
          style={[icon, iconStyle, { height: size, width: size }, beside(size)]}
        />
      )}
      {children}
      {!hideArrow && (
        <View style={[{ marginLeft: 16 }, beside(14)]}>
          <Caret color={ui.color.kuviBlueWhite} to="right" />
        </View>
      )}
      {error && <View style={[strip, { backgroundColor: ui.color.redError }]} />}
    </View>
  )
}

/** Between two rows. */
export const DetailSep = (props: SepProps) => <Sep {...props} />

const row = { alignItems: 'center', flexDirection: 'row', paddingHorizontal: 16, paddingVertical: 4 } as const
const icon = { marginLeft: -6, marginRight: 10 } as const
const strip = { bottom: 0, left: 0, position: 'absolute', top: 0, width: 4 } as const
