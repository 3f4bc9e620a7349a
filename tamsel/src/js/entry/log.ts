export { default } from '../api/log';
