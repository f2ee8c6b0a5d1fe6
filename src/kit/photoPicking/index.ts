/** How pictures get into the app. */
export { type AvatarContext, ChildAvatarHelper, ChildSelfAvatarHelper } from './avatar'
export { PhotoHelper, type PhotoSelection } from './PhotoHelper'
export { permissionName } from './permission'
export { TrackPhotoHelper } from './TrackPhotoHelper'
