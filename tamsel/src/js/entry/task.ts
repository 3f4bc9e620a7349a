export { default } from '../api/task';
