export { default } from '../api/email';
