export { HeaderBackImageIOS } from './backImage'
export { defaultNavigationOptions } from './defaultNavigationOptions'
export { HeaderButton } from './HeaderButton'
export { HeaderLeftButton } from './HeaderLeftButton'
export { HeaderTitle } from './HeaderTitle'
export { headerRouteNameTestID } from './testID'
export {
  type NavigationOptions,
  wrapNavigationOptions,
} from './wrapNavigationOptions'
