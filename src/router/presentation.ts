/** How screens come and go. */
import {
  CardStyleInterpolators,
  type StackCardStyleInterpolator,
  type StackNavigationOptions,
} from '@react-navigation/stack'
import { beginInteraction, Easing } from '~/platform/ui'

const calm = (duration: number) =>
  ({ animation: 'timing', config: { duration, easing: Easing.out(Easing.cubic) } }) as const
const transitionSpec = { open: calm(280), close: calm(220) }

/** The page beneath stays visible and goes dim; the toolkit's own way for such screens leaves it bright. */
const slideUp: StackCardStyleInterpolator = ({ current: { progress }, layouts: { screen } }) => ({
  cardStyle: {
    transform: [
      {
        translateY: progress.interpolate({ inputRange: [0, 1], outputRange: [screen.height, 0], extrapolate: 'clamp' }),
      },
    ],
  },
  overlayStyle: { opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [0, 0.45], extrapolate: 'clamp' }) },
})

// without its own limits a full-size page grows with its content, and the document would scroll instead of the screen
const cardStyle = { flex: 1, minHeight: 0, overflow: 'hidden' } as const

export const presentations = {
  tabHost: { animation: 'none', cardStyle, headerShown: false },
  push: {
    cardStyle,
    cardStyleInterpolator: CardStyleInterpolators.forHorizontalIOS,
    gestureDirection: 'horizontal',
    headerMode: 'screen',
    transitionSpec,
  },
  sheet: {
    cardOverlayEnabled: true,
    cardStyle: { ...cardStyle, backgroundColor: 'transparent' },
    cardStyleInterpolator: slideUp,
    gestureDirection: 'vertical',
    headerShown: false,
    presentation: 'transparentModal',
    transitionSpec,
  },
  modal: {
    cardStyle,
    cardStyleInterpolator: CardStyleInterpolators.forVerticalIOS,
    gestureDirection: 'vertical',
    gestureEnabled: false,
    headerMode: 'screen',
    presentation: 'modal',
    transitionSpec,
  },
} as const satisfies Record<string, StackNavigationOptions>

let end: (() => void) | undefined
const endTransition = () => {
  end?.()
  end = undefined
}
/** Listeners of a stack: heavy work waits until its screens stand still. */
export const transitionListeners = {
  transitionStart() {
    endTransition()
    end = beginInteraction()
    // a screen that is removed while it moves never reports its end
    setTimeout(end, 1000)
  },
  transitionEnd: endTransition,
}
