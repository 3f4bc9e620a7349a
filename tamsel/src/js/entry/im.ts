export { default } from '../api/im';
