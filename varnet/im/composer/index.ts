export { AppSessionMenus } from './app-menus';
export { ChatFooter } from './footer';
