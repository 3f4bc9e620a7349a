export { default } from '../api/notice';
