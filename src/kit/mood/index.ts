export { parentMoodScreenWithTrackType } from './parentMoodScreenWithTrackType'
