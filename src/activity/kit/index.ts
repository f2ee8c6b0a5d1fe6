/** The components that editors of records are drawn from. */
export { HorizontalPager, withPagerState } from '~/platform/ui'
export { PhotoEditor } from './pending'
export * from './search'
export * from './sheet'
export * from './timer'
export * from './toggle'
