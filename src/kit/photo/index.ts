/** The photo of a record. */

export { PhotoEditor } from './PhotoEditor'
