export { default } from '../api/audit';
