export { default } from '../api/dispatch';
