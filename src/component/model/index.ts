/** How screens get their data: a hook for each model of the signed-in user, and a wrapper that passes what the hook gives. */

export * from './childKey'
export * from './configModelz'
export * from './familyModelz'
export { Loaded, ReadFailure } from './Loaded'
export * from './nightBeginEnd'
export * from './notificationPermission'
export { allOf, type Read } from './read'
export * from './rootModel'
export { useModelValue, useOnceModelValue, useUserModelValue } from './useModelValue'
export * from './userModelz'
export { allProps, bindModel, withModel, withOnceModel } from './withModel'
export { usePauseOnBlur, withPauseOnBlur } from './withPauseOnBlur'
