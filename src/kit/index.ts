/** The components that editors of records are drawn from. */
export { HorizontalPager, withPagerState } from '~/platform/ui'
export { PhotoEditor, type PhotoEditorProps } from './photo'
export * from './search'
export * from './sheet'
export * from './timer'
export * from './toggle'
export * from './unit'
