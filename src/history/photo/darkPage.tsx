import type { ReactNode } from 'react'
import type { NavigationOptions } from '~/component'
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
