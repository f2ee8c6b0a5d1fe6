export { type BackImageProps, HeaderBackImageAndroid, HeaderBackImageIOS } from './backImage'
export { defaultNavigationOptions } from './defaultNavigationOptions'
export { HeaderButton, type HeaderButtonProps } from './HeaderButton'
export { HeaderLeftButton, type HeaderLeftButtonProps } from './HeaderLeftButton'
export { HeaderTitle, type HeaderTitleProps } from './HeaderTitle'
export { headerRouteNameTestID, routeNameTestID } from './testID'
export { type ParamNames, withNavParamsToProps } from './withNavParamsToProps'
export {
  type HeaderButtonTint,
  type NavigationOptions,
  type NavigationOptionsProps,
  wrapNavigationOptions,
} from './wrapNavigationOptions'
