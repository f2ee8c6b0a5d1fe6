import type { ReactNode } from 'react'
import { HeaderBackImageIOS, HeaderLeftButton, type NavigationOptions } from '~/component'
import type { Navigation } from '~/navigation'
import { SafeAreaView } from '~/platform/ui'
import { StatusBar } from '~/ui/Screen'
import { Themed, uiConfig } from '~/ui/uiConfig'

type Closable = Pick<Navigation, 'goBack' | 'isFocused'>
const { uiPhotoBg, whiteWhite } = uiConfig.std.color

/** The ground of a picture that fills the screen: dark by day, too. */
export function DarkPage({ children }: { children: ReactNode }) {
  return (
    <Themed ui={uiConfig.dark}>
      <SafeAreaView safeAreaInset={{ top: 'skip' }} style={{ backgroundColor: uiPhotoBg, flex: 1 }}>
        <StatusBar backgroundColor={uiPhotoBg} />
        {children}
      </SafeAreaView>
    </Themed>
  )
}

export const darkHeader = (navigation: Closable, tagClickClose: string): NavigationOptions => ({
  headerLeft: ({ tintColor }) => (
    <HeaderLeftButton
      accessibilityLabel="Close"
      backImage={HeaderBackImageIOS}
      onPress={() => close(navigation)}
      tagClick={tagClickClose}
      tintColor={tintColor}
    />
  ),
  headerShadowVisible: false,
  headerStyle: { backgroundColor: uiPhotoBg, borderBottomWidth: 0 },
  headerTintColor: whiteWhite,
  headerTitleStyle: [uiConfig.dark.style.headerTitle, { color: whiteWhite }],
})

/** A second tap, or a share that ends after Back, must not close the screen beneath as well. */
export function close(navigation: Closable): void {
  if (navigation.isFocused()) navigation.goBack()
}
