/** The common look of signing in and setting up: a narrow column, a large serif heading, fields that explain themselves below. */
export { Activity, Button } from '~/component'
export { Logo } from '~/component/Logo'
export { withLogOutOnBack } from '~/router/logOut'
export { DateEditor, SegmentedEditor, TextEditor } from './editors'
export { BodyText, Header } from './Header'
export { Screen, screenMargin } from './Screen'
