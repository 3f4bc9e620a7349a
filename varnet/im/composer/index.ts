export { ChatFooter } from './footer';
