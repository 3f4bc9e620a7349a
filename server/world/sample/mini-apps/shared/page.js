/** Shows the page that the address names after its "#/": one of those that the app's own `app.js` gathers. */
import { pages } from './app.js';
import { call, client } from './client.js';

const [path, words] = location.hash.slice(2).split('?');
const query = new URLSearchParams(words);
const page = pages[path];
const main = document.querySelector('main');

client.shown = 0;
window.onShow = () => {
  client.shown += 1;
  main.dispatchEvent(new Event('show'));
};
if (page?.share) window.onShareAppMessage = () => page.share(query);

const { data } = await call('device.local.getLang');
document.documentElement.lang = data?.lang ?? 'zh';
if (page) page.draw(main, query);
else main.textContent = '404';
