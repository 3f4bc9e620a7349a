export { default } from '../api/sms';
