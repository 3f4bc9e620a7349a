export { default } from '../api/open-platform';
