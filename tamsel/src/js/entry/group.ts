export { default } from '../api/group';
