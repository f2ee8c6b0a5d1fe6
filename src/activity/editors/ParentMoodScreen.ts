/*
 * Binds the shared mood editor to PARENT_MOOD and its parentMood name.
 */
import { parentMoodScreenWithTrackType } from '~/kit/mood'

export const ParentMoodScreen = parentMoodScreenWithTrackType('PARENT_MOOD', 'parentMood')
