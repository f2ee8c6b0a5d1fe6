/** How pictures get into the app. */
export { type AvatarContext, ChildAvatarHelper, ChildSelfAvatarHelper } from './avatar'
export { TrackPhotoHelper } from './TrackPhotoHelper'
