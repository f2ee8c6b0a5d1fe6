import type { ReactNode } from 'react'
import type { Style } from '~/ui/style'
import { type Ui, uiConfig } from '~/ui/uiConfig'
import { HeaderButton, type HeaderButtonProps } from '../nav/HeaderButton'
import { HeaderLeftButton, type HeaderLeftButtonProps } from '../nav/HeaderLeftButton'
import { headerRouteNameTestID, type NavigationLike } from '../nav/testID'
import {
  type NavigationOptions,
  type NavigationOptionsProps,
  wrapNavigationOptions,
} from '../nav/wrapNavigationOptions'

/** What the header of an editor is drawn from, whether by the navigator or by the sheet itself. */
export interface EditorNavigationOptions extends Omit<NavigationOptions, 'headerRight' | 'headerLeft'> {
  headerBackOnPress?: () => unknown
  headerBackType?: string
  headerRightOnPress?: (() => unknown) | null
  /** False for no button. */
  headerRightTitle?: string | false
  headerRight?: ((props?: object) => ReactNode) | false
  headerLeft?: (props: HeaderLeftButtonProps) => ReactNode
}

export interface EditorNavOptsProps extends NavigationOptionsProps {
  readonly navigation?: NavigationLike
  /** Absent when the navigator asks: such screens set their header buttons themselves. */
  readonly onCancel?: () => unknown
  readonly onSave?: (() => unknown) | null
}

/** The header of every form screen: back or close cancels, the button on the right saves. */
export function withEditorNavOpts<P extends EditorNavOptsProps = EditorNavOptsProps>(
  Component: object,
): (props: P) => EditorNavigationOptions {
  const options = wrapNavigationOptions<P>((props, navigator = {}) => {
    const own = props.navigationOptions as EditorNavigationOptions
    const { navigation, onCancel, onSave } = props
    const title = own.headerRightTitle ?? 'Save'
    const result: EditorNavigationOptions = {
      headerBackOnPress: onCancel,
      headerBackType: own.headerBackType,
      headerRight: () => (
        <HeaderButton
          label={title || undefined}
          onPress={onSave && (() => onSave())}
          style={headerRightStyle(own, navigator, title !== false, uiConfig(props))}
          testID={headerRouteNameTestID(props, 'headerRight')}
        />
      ),
      headerRightOnPress: onSave,
      headerRightTitle: title,
      ...own,
      headerLeft: (left) => {
        const given = { ...left, onPress: onCancel && (() => onCancel()) }
        return own.headerLeft ? own.headerLeft(given) : <HeaderLeftButton {...given} navigation={navigation} />
      },
    }
    return result as NavigationOptions
  }, Component)
  return options as (props: P) => EditorNavigationOptions
}

function headerRightStyle(
  own: EditorNavigationOptions,
  navigator: NavigationOptions,
  shown: boolean,
  ui: Ui,
): HeaderButtonProps['style'] {
  const { charcoal50, kuviBlueWhite } = ui.color
  return [
    own.headerBackTitleStyle as Style,
    navigator.headerBackTitleStyle as Style,
    { color: own.headerTintColor ?? navigator.headerTintColor ?? kuviBlueWhite, disabledColor: charcoal50 },
    own.headerRightTitleStyle,
    navigator.headerRightTitleStyle,
    !shown && ({ display: 'none' } as const),
  ]
}
