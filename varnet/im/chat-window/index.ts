export { ChatMainBox } from './main-box';
