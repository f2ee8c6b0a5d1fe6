/**
 * What the account's screens are built from. Their lines come from `Rows` and their buttons are `InsetButton`, both of
 * `~/kit/sheet`.
 */
export { AvatarEditButton } from './AvatarEditButton'
export { askFirst } from './askFirst'
export { BodyText } from './BodyText'
export { Gap } from './Gap'
export { NotFound } from './NotFound'
export { OutlinedButton } from './OutlinedButton'
export { ButtonRow, Row } from './Row'
export { Section } from './Section'
export { TextEditor } from './TextEditor'
export { withHiddenTouchable } from './withHiddenTouchable'
