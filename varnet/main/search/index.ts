export { SearchOverlay } from './overlay';
export { Search } from './search-box';
