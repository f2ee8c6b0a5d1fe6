/** Names to pick from a long list, or to type. */
export {
  SearchList,
  SearchListMulti,
  type SearchListMultiProps,
  type SearchListProps,
  type SearchListRef,
} from './SearchList'
export type { SearchItem } from './sections'
