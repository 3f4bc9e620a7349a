export { default } from '../api/manage';
