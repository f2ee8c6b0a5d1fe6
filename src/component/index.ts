/** Every shared control, editor, list and wrapper of this room. Only names here: code would be loaded with any of them. */

/** @public */
export { Animated } from './Animated'
export * from './basic'
export * from './choice'
export * from './display'
export * from './field'
export * from './form'
export * from './iav'
export { SectionListHeader } from './list/SectionListHeader'
/** @public */
export { withContextToProps } from './list/withContextToProps'
export * from './nav'
export * from './number'
export * from './text'
export * from './time'
