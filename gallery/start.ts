/**
 * What the page's first scripts and the shell give every screen. Import it before any widget: their
 * modules look for it as they load.
 */
import en from '../varnet/texts/en.json';
import zh from '../varnet/texts/zh.json';

export const language = location.search === '?en' ? 'en' : 'zh';

document.documentElement.lang = language;
localStorage.setItem('Language', JSON.stringify(language));
Object.assign(window, {
  System: { import: async (address: string) => (address.includes('en.js') ? en : zh) },
});

const closers: (() => void)[] = [];

function off(close: () => void): void {
  const index = closers.indexOf(close);
  if (index >= 0) closers.splice(index, 1);
}

globalThis._zxEscEvent = {
  on(close) {
    off(close);
    closers.unshift(close);
  },
  off,
  log() {},
};
document.addEventListener('keydown', ({ key }) => {
  if (key === 'Escape') closers[0]?.();
});
