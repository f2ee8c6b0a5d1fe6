import { AnimatedImage, Animated as PlatformAnimated } from '~/platform/ui'
import { TouchableAnimated } from '~/ui/touchable'
import { MultiImageAnimated } from './display'

/** The platform's animations, with the app's own views that can be animated. @public */
export const Animated = {
  ...PlatformAnimated,
  Image: AnimatedImage,
  MultiImage: MultiImageAnimated,
  TouchableView: TouchableAnimated,
}
