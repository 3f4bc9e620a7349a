import { createRoot } from 'react-dom/client';
import clientIdentity from '../shared/app-config';
import lang from '../shared/lang';
import { AppRoot } from './app-root';
import { inDesktop } from './desktop';
import { event } from './event/bus';
import { listenToModules } from './event/shell-events';
import { io } from './io';
import { Personal, showPersonal } from './personal';
import { Search } from './search';
import { store } from './store';
import './index.css';

const element = document.getElementById('app-main');
// A first screen without its words would be full of gaps.
if (element) void lang.ready.then(() => createRoot(element).render(<AppRoot />));
// Menus, dialogs and the small windows speak as the page does.
void lang.ready.then(() => inDesktop((host) => host.setLanguage(lang.Language)));
listenToModules();

/** What the other bundles get of the shell. */
export default {
  store,
  io,
  event,
  Search,
  showPersonal,
  Personal,
  get defaultConfig() {
    return { ...clientIdentity };
  },
};
