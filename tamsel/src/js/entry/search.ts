export { default } from '../api/search';
