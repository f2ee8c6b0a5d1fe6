import type { ReactNode } from 'react'
import type { NavigationOptions } from '~/component'
import type { Navigation } from '~/navigation'
import { SafeAreaView } from '~/platform/ui'
import { StatusBar } from '~/ui/Screen'
import { Themed, uiConfig } from '~/ui/uiConfig'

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

export const darkHeader = {
  headerShadowVisible: false,
  headerStyle: { backgroundColor: uiPhotoBg, borderBottomWidth: 0 },
  headerTintColor: whiteWhite,
  headerTitleStyle: [uiConfig.dark.style.headerTitle, { color: whiteWhite }],
} satisfies NavigationOptions

/** A second tap, or a share that ends after Back, must not close the screen beneath as well. */
export function close(navigation: Pick<Navigation, 'goBack' | 'isFocused'>): void {
  if (navigation.isFocused()) navigation.goBack()
}
