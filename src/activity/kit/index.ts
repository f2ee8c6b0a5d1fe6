/** The components that editors of records are drawn from. */
export { HorizontalPager, withPagerState } from '~/platform/ui'
export {
  PhotoEditor,
  PumpTimerForm,
  RadioEditorGroup,
  SearchList,
  SearchListMulti,
  SleepTimerForm,
  ToggleButton,
  ToggleGroup,
  ToggleImageButton,
  ToggleImageGroup,
} from './pending'
export * from './sheet'
