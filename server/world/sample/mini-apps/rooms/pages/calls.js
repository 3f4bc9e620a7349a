/** Everything that an app can ask the client for, to be tried out. */
import { call, callSync, heard, make, say } from '../client.js';
import { examples } from '../examples.js';

/** Stands in an example for the path of a file that the app may read. */
const FILE = '<file>';

async function filled(words) {
  if (!words.includes(FILE)) return words;
  const { data } = await call('biz.networkd.downloadFile', { url: '<web_open>/workbench/echo' });
  return words.replace(FILE, JSON.stringify(data.tempFilePath).slice(1, -1));
}

/**
 * An empty input sends no data at all. Being async, it gives a promise for the blocking calls too,
 * and malformed JSON becomes a rejection, which the row's catch turns into text to show.
 */
async function ask(key, words) {
  const data = words ? JSON.parse(await filled(words)) : undefined;
  return key.endsWith('Sync') ? callSync(key, data) : call(key, data);
}

function row(key) {
  const example = examples[key];
  const words = make('input', { ariaLabel: key, value: example ? JSON.stringify(example) : '' });
  const output = make('output');
  const press = async () => {
    output.textContent = '…';
    const answer = await ask(key, words.value).catch(String);
    output.textContent = JSON.stringify(answer);
  };
  const item = make(
    'li',
    {},
    make('code', {}, key),
    make('button', { onclick: press }, say('调用', 'Call')),
  );
  item.append(words, output);
  item.dataset.key = key;
  return item;
}

export const page = {
  draw(main) {
    const { apiList } = callSync('biz.miniapp.initSync').data;
    const shown = make('small');
    const count = () => {
      shown.textContent = `onShow × ${heard.shown}`;
    };
    main.addEventListener('show', count);
    count();
    main.replaceChildren(
      make('h1', {}, say(`${apiList.length} 个接口`, `${apiList.length} operations`)),
      shown,
      make('ul', { className: 'calls' }, ...apiList.map(({ key }) => row(key))),
    );
  },
};
