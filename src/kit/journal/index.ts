export { parentNoteScreenWithTrackType } from './parentNoteScreenWithTrackType'
