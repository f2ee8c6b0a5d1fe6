/*
 * Draws a bar of three columns: a button to leave, the title, and a button to finish. One `style`
 * is flattened and shared out: its text part shapes the title, its colours for text, touch and the
 * disabled state go to the buttons, and the rest lands on the bar. The side columns keep their
 * equal width even when empty, so the title stays in the middle. Without its handler the left
 * button is absent, whereas the right one stays and is disabled.
 */
import { headerRouteNameTestID } from '~/component'
import { BackSymbol } from '~/component/nav/backImage'
import type { NavigationLike } from '~/component/nav/testID'
import { Image, Text, View } from '~/platform/ui'
import { image } from '~/static'
import { flattenStyle, omitStyle, pickStyle, type Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

export interface SheetHeaderProps {
  title?: string
  /**
   * Called without the press event, so a function with optional parameters of its own can be
   * passed as it is.
   */
  headerBackOnPress?: (() => unknown) | null
  /** "close" or "back". */
  headerBackType?: string
  headerRightOnPress?: (() => unknown) | null
  /**
   * False, empty or missing leaves the right column empty, even with a handler. False also beats a
   * title from the sheet's `navigationOptions`, which undefined would not; `ScreenSheet` relies on
   * this while a page is open.
   */
  headerRightTitle?: string | false
  headerTitleStyle?: Style
  /** Wins over every other style of the title. */
  sheetHeaderTitleStyle?: Style
  navigation?: NavigationLike
  /** `color` and `disabledColor` are those of the buttons. */
  style?: Style | (Style & { disabledColor?: string })
}

/** The bar at the top of a sheet: the way out on the left, the title, and what finishes the sheet on the right. */
export function SheetHeader({
  headerBackOnPress,
  headerBackType = 'close',
  headerRightOnPress,
  headerRightTitle,
  headerTitleStyle,
  navigation,
  sheetHeaderTitleStyle,
  style,
  title,
}: SheetHeaderProps) {
  const ui = useUi()
  const flat: ReturnType<typeof flattenStyle> & { disabledColor?: string } = flattenStyle(style) ?? {}
  // `disabledColor` is no style property, so it is taken out before `look` is spread over title
  // and bar.
  const { disabledColor = ui.color.charcoal50, ...look } = flat
  // the colour of a kind of record is light at night too; the plain ground is not
  const readable = look.backgroundColor ? ui.color.kuviBlueDark : ui.color.kuviBlueWhite
  const { color = readable, touchColor = ui.color.charcoal20 } = look
  const testID = (button: string) => headerRouteNameTestID({ navigation }, button)
  // Every other value counts as "close", for the label as well as for the picture.
  const isBack = headerBackType === 'back'
  // Later entries win. `color` is dropped from the text part because it belongs to the buttons:
  // the title stays charcoal unless one of the last two styles says otherwise.
  const titleStyle = [
    { color: ui.color.charcoal, fontFamily: ui.fontFamily.serifLt, fontSize: 30, textAlign: 'center' } as const,
    omitStyle(pickStyle(look, 'text'), 'color'),
    headerTitleStyle,
    sheetHeaderTitleStyle,
  ]
  return (
    <View
      style={[bar, { backgroundColor: ui.color.whiteSurface }, omitStyle(look, 'text', 'touch')]}
      testID="sheetHeader"
    >
      <View style={side}>
        {headerBackOnPress && (
          <TouchableView
            accessibilityLabel={isBack ? 'Back' : 'Close'}
            accessibilityRole="button"
            onPress={() => headerBackOnPress()}
            style={[button, { touchColor }]}
            testID={testID('headerLeft')}
          >
            {isBack ? (
              <BackSymbol tintColor={color as string} />
            ) : (
              <Image source={closeImage} style={{ height: 24, tintColor: color, width: 24 }} />
            )}
          </TouchableView>
        )}
      </View>
      <View style={middle}>
        <Text accessibilityRole="header" adjustsFontSizeToFit maxFontSizeMultiplier={1.25} style={titleStyle}>
          {title}
        </Text>
      </View>
      <View style={side}>
        {headerRightTitle ? (
          <TouchableView
            accessibilityRole="button"
            disabled={!headerRightOnPress}
            onPress={() => headerRightOnPress?.()}
            style={[button, { touchColor }]}
            testID={testID('headerRight')}
          >
            <Body
              ellipsizeMode="clip"
              maxFontSizeMultiplier={1.25}
              numberOfLines={1}
              style={{ color: headerRightOnPress ? color : disabledColor }}
              weight="medium"
            >
              {headerRightTitle}
            </Body>
          </TouchableView>
        ) : null}
      </View>
    </View>
  )
}

const closeImage = image('symbol_close')
const bar = { alignItems: 'center', flexDirection: 'row', height: 64 } as const
/**
 * On a bar 360 wide without padding, the title gets 360 - 2 × 80 = 200.
 */
const side = { height: '100%', width: 80 } as const
const button = { alignItems: 'center', flex: 1, justifyContent: 'center' } as const
const middle = { alignItems: 'center', flex: 1 } as const
