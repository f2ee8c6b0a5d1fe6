/*
 * Binds the mood and note editors to a pregnancy's entries. Each gets a function that makes its
 * support, so none exists until that is called.
 */
import { parentNoteScreenWithTrackType } from '~/kit/journal'
import { parentMoodScreenWithTrackType } from '~/kit/mood'
import { PregnancyEditorSupport } from './PregnancyEditorSupport'

export const PregnancyMoodScreen = parentMoodScreenWithTrackType(
  'PREGNANCY_MOOD',
  'pregnancyMood',
  () => new PregnancyEditorSupport({ moodStrengthKeyz: null, moodTypeKeyz: null }),
)

export const PregnancyNoteScreen = parentNoteScreenWithTrackType(
  'PREGNANCY_NOTE',
  'pregnancyNote',
  () => new PregnancyEditorSupport(),
)
