/** Shows the page that the address names after its "#/". The app has a module for each, which exports `page`. */
import { heard } from './client.js';

const [path, words] = location.hash.slice(2).split('?');
const query = new URLSearchParams(words);
const main = document.querySelector('main');

window.onShow = () => {
  heard.shown += 1;
  main.dispatchEvent(new Event('show'));
};
// As the bars around it: the system's language may be another.
document.documentElement.lang = parent.document.documentElement.lang;

const { page } = await import(`./${path}.js`);
if (page.share) window.onShareAppMessage = () => page.share(query);
page.draw(main, query);
