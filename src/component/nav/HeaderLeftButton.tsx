import { type ReactNode, useState } from 'react'
import { I18nManager, Image } from '~/platform/ui'
import { image } from '~/static'
import type { Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { TouchableView, type TouchableViewProps } from '~/ui/touchable'
import { plat } from '~/ui/uiConfig'
import type { BackImageProps } from './backImage'
import { headerRouteNameTestID, type NavigationLike } from './testID'

export interface HeaderLeftButtonProps extends Omit<TouchableViewProps, 'children'> {
  /** Null for none. */
  title?: string | null
  /** Stands in for a title that is too long for `width`. */
  truncatedTitle?: string
  backTitleVisible?: boolean
  width?: number
  backImage?: ReactNode | ((props: BackImageProps) => ReactNode)
  tintColor?: string
  titleStyle?: Style
  allowFontScaling?: boolean
  pressColorAndroid?: string
  navigation?: NavigationLike
}

/** The way back, at the left end of the header. */
export function HeaderLeftButton({
  allowFontScaling = false,
  backImage,
  backTitleVisible,
  disabled,
  navigation,
  onPress,
  pressColorAndroid = 'rgba(0, 0, 0, .32)',
  style,
  testID,
  tintColor = plat('#037aff', undefined),
  title,
  titleStyle,
  truncatedTitle = 'Back',
  width,
  ...props
}: HeaderLeftButtonProps) {
  const [textWidth, setTextWidth] = useState<number>()
  const shown = shownTitle({ title, truncatedTitle, width, textWidth })
  const picture = typeof backImage === 'function' ? backImage({ tintColor, title: shown }) : backImage
  return (
    <TouchableView
      accessibilityLabel={title ? `${shown}, back` : 'Go back'}
      accessibilityRole="button"
      unstable_pressDelay={0}
      {...props}
      disabled={disabled}
      onPress={disabled ? undefined : onPress}
      style={[box, { touchColor: pressColorAndroid }, disabled && { opacity: 0.5 }, style]}
      testID={testID ?? headerRouteNameTestID({ navigation }, 'headerLeft')}
    >
      {picture ?? (
        <Image
          source={image('back-icon')}
          style={[arrow, backTitleVisible && { marginRight: 6 }, mirrored, { tintColor }]}
        />
      )}
      {backTitleVisible && shown ? (
        <Body
          allowFontScaling={allowFontScaling}
          aria-hidden
          numberOfLines={1}
          onLayout={({ nativeEvent: { layout } }) => setTextWidth((known) => known ?? layout.x + layout.width)}
          size={17}
          style={[{ color: tintColor, paddingRight: 10 }, titleStyle]}
        >
          {shown}
        </Body>
      ) : null}
    </TouchableView>
  )
}

interface TitleFacts extends Pick<HeaderLeftButtonProps, 'title' | 'width'> {
  truncatedTitle: string
  textWidth: number | undefined
}

export function shownTitle({ title, truncatedTitle, width, textWidth }: TitleFacts): string | null {
  if (title === null) return null
  return !title || (textWidth !== undefined && width !== undefined && textWidth > width) ? truncatedTitle : title
}

const box = {
  alignItems: 'center',
  flexDirection: 'row',
  height: '100%',
  touchBorderless: true,
  ...plat({}, { paddingHorizontal: 13 }),
} as const
const arrow = plat(
  { height: 21, marginLeft: 9, marginRight: 22, marginVertical: 12, width: 21 },
  { height: 24, margin: 3, width: 24 },
)
const mirrored = I18nManager.isRTL ? { transform: [{ scaleX: -1 }] } : null
