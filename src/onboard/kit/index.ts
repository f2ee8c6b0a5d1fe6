/** The common look of signing in and setting up: a narrow column, a large serif heading, fields that explain themselves below. */

export { ColumnScreen, screenMargin } from './ColumnScreen'
export { ColumnDateEditor, ColumnSegmentedEditor, ColumnTextEditor } from './editors'
export { BodyText, ColumnHeader } from './Header'
