/** The common look of signing in and setting up: a narrow column, a large serif heading, fields that explain themselves below. */
export { Activity, Button } from '~/component'
export { withChildz } from '~/component/model'
export { withLogOutOnBack } from '~/router/logOut'
export { Background } from '~/ui/Screen'
export { DateEditor, SegmentedEditor, TextEditor, withErrorBelow } from './editors'
export { BodyText, Header } from './Header'
export { Logo } from './Logo'
export { Screen, type ScreenProps, screenMargin } from './Screen'
