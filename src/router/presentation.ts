/** How screens come and go; `platform/ui/stack/Card` moves them. */
import type { StackNavigationOptions } from '@react-navigation/stack'

const page = { animation: 'default', cardOverlayEnabled: false, headerMode: 'screen' } as const

export const presentations = {
  tabHost: { animation: 'none', cardOverlayEnabled: false, headerShown: false },
  push: { ...page, gestureDirection: 'horizontal' },
  sheet: {
    animation: 'default',
    cardOverlayEnabled: true,
    gestureDirection: 'vertical',
    headerShown: false,
    presentation: 'transparentModal',
  },
  modal: { ...page, gestureDirection: 'vertical', gestureEnabled: false },
} as const satisfies Record<string, StackNavigationOptions>
