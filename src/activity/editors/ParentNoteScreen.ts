/*
 * Binds the shared journal editor to PARENT_NOTE and its parentNote name.
 */
import { parentNoteScreenWithTrackType } from '~/kit/journal'

export const ParentNoteScreen = parentNoteScreenWithTrackType('PARENT_NOTE', 'parentNote')
