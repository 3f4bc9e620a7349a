export { user, userCorp } from './user';
