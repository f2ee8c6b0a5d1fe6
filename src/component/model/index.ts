/** How screens get their data: a hook for each model of the signed-in user, and a wrapper that passes what the hook gives. */

export * from './childKey'
export * from './configModelz'
export * from './familyModelz'
export * from './nightBeginEnd'
export * from './notificationPermission'
export * from './rootModel'
export { useModel, useModelValue, useOnceModelValue, useUserModelValue } from './useModelValue'
export * from './userModelz'
export { allProps, bindModel, withModel, withOnceModel } from './withModel'
export { withPauseOnBlur } from './withPauseOnBlur'
