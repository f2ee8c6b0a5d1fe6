/** Names to pick from a long list, or to type. */
export {
  SearchList,
  SearchListMulti,
} from './SearchList'
