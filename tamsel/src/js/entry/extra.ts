export { default } from '../api/extra';
