/**
 * What the page's first scripts and the shell give every screen. Import it before any widget: their
 * modules look for it as they load.
 */
import { escStack } from '../varnet/main/event/esc-stack';
import en from '../words/en.json';
import zh from '../words/zh.json';

export const language = location.search === '?en' ? 'en' : 'zh';

localStorage.setItem('Language', JSON.stringify(language));
Object.assign(window, {
  System: { import: async (address: string) => (address.includes('en.js') ? en : zh) },
});

// As with the user's preference that Esc closes things.
escStack.disable = false;
