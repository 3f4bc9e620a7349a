/** Shows the page that the address names after its "#/". The app has a module for each, which exports `page`. */
import { callSync, heard } from './client.js';

const [path, words] = location.hash.slice(2).split('?');
const query = new URLSearchParams(words);
const main = document.querySelector('main');

window.onShow = () => {
  heard.shown += 1;
  main.dispatchEvent(new Event('show'));
};
// On its way while the client looks up the language, which is known before the module runs.
const coming = import(`./${path}.js`);
document.documentElement.lang = callSync('device.local.getLang').data.lang;

const { page } = await coming;
if (page.share) window.onShareAppMessage = () => page.share(query);
page.draw(main, query);
