// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  type MiniAppBridge,
  type ShellOrders,
  shellNews,
  shellOrders,
} from '../../component/miniapps/channels';
import { find } from '../dom';
import { startShell } from './shell';

/**
 * The real page beside this test, so the shell's selectors meet the markup that it runs with.
 */
const HTML = readFileSync(join(import.meta.dirname, 'index.html'), 'utf8');
/**
 * Goes along as the second value of `setConfig`. Page addresses and relative picture paths are
 * expected to begin with it.
 */
const FOLDER = 'http://127.0.0.1:5000/key/app/';

/**
 * The first two pages are tabs as well. `pages/detail/index` has neither a tab nor a title, so the
 * tests use it wherever a page must count as further down.
 */
const config = {
  app_id: '7',
  version_type: 'release',
  pages: [
    { route: 'pages/home', window: { navigationBarTitleText: 'Home' } },
    { route: 'pages/me', window: { navigationBarTitleText: 'Me' } },
    { route: 'pages/detail/index' },
  ],
  tabBar: { list: ['home', 'me'].map((name) => ({ text: name, pagePath: `pages/${name}` })) },
};

/** What the page told the host. */
let news: unknown[][];
/**
 * Filled while `startShell` registers with the fake bridge, and read by `order`, which plays the
 * host.
 */
let listeners: Map<string, (event: unknown, ...values: unknown[]) => void>;
/** The app's page in the frame, with what it defines. */
let page: Record<string, unknown>;

/**
 * The empty object takes the place of the event, which the listeners in `startShell` ignore. An
 * order that nobody listens for does nothing and raises no error.
 */
const order = <Name extends keyof ShellOrders>(name: Name, ...values: ShellOrders[Name]) =>
  listeners.get(name)?.({}, ...values);

/** Strangers' orders have any shape. */
const orderAny = (name: keyof ShellOrders, ...values: unknown[]) =>
  listeners.get(name)?.({}, ...values);

/**
 * Works in both directions: each name in `shellNews` becomes a function that records its name and
 * values in `news`, and each name in `shellOrders` one that keeps the shell's listener for `order`
 * to call.
 */
function fakeBridge(): MiniAppBridge {
  const bridge = {
    postMessages: (text: string) => {
      news.push(['postMessages', text]);
      return '{}';
    },
    ...Object.fromEntries(
      shellNews.map((name) => [name, (...values: unknown[]) => news.push([name, ...values])]),
    ),
    ...Object.fromEntries(
      shellOrders.map((name) => [
        name,
        (listener: (event: unknown, ...values: unknown[]) => void) => listeners.set(name, listener),
      ]),
    ),
  };
  // Its members are made from the lists of all their names.
  return bridge as unknown as MiniAppBridge;
}

/** jsdom loads nothing into frames: this one is where it was sent. */
function fakeFrame(): void {
  // A plain object, so that `replace` only notes the address and `reload` only counts its calls.
  const location = {
    href: 'about:blank',
    replace(address: string) {
      location.href = address;
    },
    reload: vi.fn(),
  };
  // Tests add `onShow`, `onShareAppMessage` and the like to this object to play the app's page.
  page = { location };
  const frame = find<HTMLIFrameElement>('iframe');
  const { contentDocument } = frame;
  // An own property hides the getter of the element. It cannot be defined a second time, which is
  // no trouble because `beforeEach` makes a new iframe for every test.
  Object.defineProperty(frame, 'contentWindow', { value: page });
  Object.defineProperty(frame, 'contentDocument', { value: contentDocument });
}

/**
 * Changing the fake address fires no event, so a test says itself when the page has arrived.
 */
const loaded = () => find('iframe').dispatchEvent(new Event('load'));
const shown = () => String(Reflect.get(Object(page.location), 'href'));
const reloads = () => vi.mocked(Reflect.get(Object(page.location), 'reload')).mock.calls.length;
/**
 * The paths told to the host, in the order in which they were told.
 */
const pagesTold = () => news.filter(([name]) => name === 'pageRoute2Main').map(([, path]) => path);

// The order counts. The clock is set first, as page addresses carry its time (`ts=1000`). The
// markup must be there before `fakeFrame` looks for the iframe, and `news` and `listeners` must be
// new before the bridge fills them. The language comes last, since only a started shell listens
// for it; from then on the labels are Chinese.
beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  document.documentElement.innerHTML = HTML.replace('SCRIPT</', '</');
  news = [];
  listeners = new Map();
  fakeFrame();
  startShell(fakeBridge());
  order('languageChange', 'zh');
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

// The page has no title and the app no name, so the default name must show. The search covers the
// whole markup, attributes included, so a tooltip left in Chinese fails it too.
test('speaks as the client does, in the window and in what asks over it', () => {
  order('languageChange', 'en');
  order('setConfig', { ...config, tabBar: {}, url: 'pages/detail/index' }, FOLDER);
  orderAny('showActionSheet', {});
  orderAny('showPrompt', {});
  order('showFeedback', 'contact.png', '');
  orderAny('showErrPanel');
  expect(document.title).toBe('Mini app');
  expect(document.documentElement.outerHTML).not.toMatch(/\p{Script=Han}/u);
});

// The query of the wanted page stands twice in the address: before the hash together with the
// time, and within the hash as part of the route. A page missing from the list gives way to the
// first one, and its query is dropped.
describe('routes', () => {
  test.each([
    ['nothing wanted', '', 'ts=1000#/pages/home'],
    ['a page with its query', '/pages/detail/index?id=5', 'id=5&ts=1000#/pages/detail/index?id=5'],
    ['a page that the app has not', 'pages/gone?id=5', 'ts=1000#/pages/home'],
  ])('starts with %s', (_, url, address) => {
    order('setConfig', { ...config, url }, FOLDER);
    expect(shown()).toBe(`${FOLDER}page.html?${address}`);
  });

  test('a page of its own leads home, one further down leads back', () => {
    order('setConfig', { ...config, url: 'pages/detail/index?id=5' }, FOLDER);
    const back = find('.back');
    // Only one page has been opened, so there is nothing to go back to; as it is neither home nor
    // a tab, the button leads home.
    expect([back.title, back.hidden, find('.tab-bar').hidden]).toEqual(['首页', false, true]);
    back.click();
    expect([back.hidden, find('.tab-bar').hidden, find('.title').textContent]).toEqual([
      true,
      false,
      'Home',
    ]);

    loaded();
    order('pushRouteStack', 'pages/detail/index?id=6');
    order('pushRouteStack', 'pages/detail/index?id=7');
    expect(back.title).toBe('返回');
    order('navigateBack', {});
    expect(shown()).toContain('id=6');
    // Two pages are left on the way here, home and `id=6`. Five steps back are more than there
    // are, and end at home.
    order('navigateBack', { delta: 5 });
    expect(pagesTold()).toEqual([
      '/pages/detail/index?id=5',
      '/pages/home',
      '/pages/detail/index?id=6',
      '/pages/detail/index?id=7',
      '/pages/detail/index?id=6',
      '/pages/home',
    ]);
  });

  // The clock stands still, so the time alone would give both pages `ts=1000`. If two addresses
  // differ only after the hash, a browser moves within the document and does not load it anew.
  test('two pages within a millisecond have addresses that the frame tells apart', () => {
    order('setConfig', config, FOLDER);
    const [first] = shown().split('#');
    order('pushRouteStack', 'pages/me');
    expect(shown().split('#')[0]).not.toBe(first);
  });

  test('showing the page that shows loads it again, unless the user has gone on by then', () => {
    order('setConfig', config, FOLDER);
    loaded();
    const address = shown();
    order('pushRouteStack', 'pages/home');
    // The reload waits 100 ms: none after 99, one after the next, with the address unchanged.
    vi.advanceTimersByTime(99);
    expect(reloads()).toBe(0);
    vi.advanceTimersByTime(1);
    expect([reloads(), shown()]).toEqual([1, address]);

    loaded();
    order('pushRouteStack', 'pages/home');
    // The switch comes within those 100 ms, so the count stays at 1 and the tab's page is the one
    // that shows.
    order('switchTab', 'pages/me');
    vi.advanceTimersByTime(1000);
    expect([reloads(), shown()]).toEqual([1, expect.stringContaining('#/pages/me')]);
  });

  test('a tab clears the way that led there, and a page that is no tab marks none', () => {
    const marked = () => document.querySelector('[aria-current]')?.textContent;
    order('setConfig', { ...config, url: 'pages/detail/index' }, FOLDER);
    // The page has no tab, so `TabBar.setTabs` marks the first one.
    expect(marked()).toBe('home');
    order('switchTab', 'pages/me');
    expect([marked(), find('.back').hidden]).toEqual(['me', true]);
    // Here the bar is asked for a path that none of its tabs has, and takes the mark off without
    // setting another.
    order('switchTab', 'pages/detail/index');
    expect(marked()).toBeUndefined();
  });

  test('without pages nothing is loaded', () => {
    // Neither a list of pages nor a folder is given, so the wanted `url` leads nowhere and the
    // frame keeps its blank address.
    order('setConfig', { app_id: '7', version_type: 'trial', url: 'pages/me' });
    order('showErrPanel', '网络错误(1)');
    expect([shown(), find('.title').textContent, find('.trial-badge').hidden]).toEqual([
      'about:blank',
      '小程序',
      false,
    ]);
    expect(linesOf('error')).toEqual(['出错了', '网络错误(1)', '关闭小程序']);
    // Replaced because the real call would shut the window that the tests run in.
    const close = vi.spyOn(window, 'close').mockReturnValue();
    press('关闭小程序');
    expect(close).toHaveBeenCalled();
  });
});

describe('the page in the frame', () => {
  beforeEach(() => {
    order('setConfig', config, FOLDER);
  });

  test('hears that it shows, also when it is ready only later', () => {
    loaded();
    expect(find('.loading').hidden).toBe(true);
    vi.advanceTimersByTime(500);
    // The page was loaded 500 ms ago without an `onShow`, so the first tries found nothing. One
    // call in the following five seconds shows that the tries end with the first success.
    const onShow = vi.fn();
    page.onShow = onShow;
    vi.advanceTimersByTime(5000);
    expect(onShow).toHaveBeenCalledTimes(1);
  });

  test('is tried six times', () => {
    // An `onShow` that throws counts as not ready. The first try is among the six, and five
    // seconds leave time for more if there were any.
    const onShow = vi.fn(() => {
      throw new Error('not yet');
    });
    page.onShow = onShow;
    loaded();
    vi.advanceTimersByTime(5000);
    expect(onShow).toHaveBeenCalledTimes(6);
  });

  test('hears nothing once another is on its way', () => {
    const onShow = vi.fn();
    page.onShow = onShow;
    order('pushRouteStack', 'pages/me');
    // An empty path opens nothing and only says that the window shows again. The old page is still
    // in the frame at this moment, but must not hear it.
    order('pushRouteStack', '');
    expect(onShow).not.toHaveBeenCalled();
    loaded();
    order('pushRouteStack', '');
    // One call comes from the load, the other from the empty order after it.
    expect(onShow).toHaveBeenCalledTimes(2);
  });

  test('gets the answers to its requests', () => {
    // The page has no bridge yet. This answer is dropped and not kept for later, so only `b`
    // arrives below.
    order('asyncQueue', { responseId: 'a', responseData: { errcode: '0', errmsg: 'OK' } });
    const handle = vi.fn();
    page.WebViewJavascriptBridge = { _handleMessageFromNative: handle };
    const answer = { responseId: 'b', responseData: { errcode: '0', errmsg: 'OK', data: 1 } };
    order('asyncQueue', answer);
    expect(handle.mock.calls).toEqual([[JSON.stringify(answer)]]);
  });

  test('is shared with its own words, once the menu has gone', () => {
    const item = () => find<HTMLButtonElement>('.menu-item');
    find('.more').click();
    expect([item().disabled, item().textContent]).toEqual([true, '当前页面不可转发']);
    page.onShareAppMessage = () => ({ title: 'Look' });
    // The menu is still open. The load makes it ask again whether the page can be shared, which
    // turns its item on.
    loaded();
    expect([item().disabled, item().textContent]).toEqual([false, '转发']);
    news = [];
    item().click();
    // The menu goes at once, while the request waits for the 200 ms of `SHARE_AFTER_MS`.
    expect([find('.app-menu').hidden, news]).toEqual([true, []]);
    vi.advanceTimersByTime(200);
    const text = String(news[0]?.[1]);
    expect(text).toMatch(/^wvjbscheme:\/\/return\/_fetchQueue\/\{/);
    // The JSON starts at the first brace, after the prefix. The id is the shell's own affair, so
    // any text will do.
    expect(JSON.parse(text.slice(text.indexOf('{')))).toEqual({
      handlerName: 'biz.util.shareApp',
      data: { title: 'Look' },
      callbackId: expect.any(String),
    });
  });
});

/** The texts that a panel shows, line by line, its buttons last. */
const linesOf = (panel: string) =>
  [...document.querySelectorAll<HTMLElement>(`.${panel} :is(h2, b, p, .row, .button)`)]
    .filter((part) => !part.hidden)
    .map((part) => part.textContent);
/**
 * Goes by the title where a button has one, since buttons that show a picture have no text. If no
 * button fits, nothing is pressed, and the test fails at its next expectation.
 */
const press = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.panel button')]
    .find((button) => (button.title || button.textContent) === label)
    ?.click();

// Each row holds the order, its options, the lines shown with the buttons last, the button to
// press and the message expected. Confirming answers 0 and cancelling 1, but a sheet answers with
// the position of the item, or -1 for none: pressing `3` in `['A', '', 3]` gives 2. In alerts
// `content` goes before `message` and `buttonName` before `confirmText`. A value of the wrong kind
// counts as missing, so with `content: {}` the number 5 from `message` shows.
test.each<[keyof ShellOrders, options: unknown, shows: string[], pressed: string, told: unknown[]]>(
  [
    ['showAlert', {}, ['-', '确定'], '确定', ['closeAlert', 0]],
    [
      'showAlert',
      {
        title: 'T',
        content: 'C',
        message: 'M',
        buttonName: 'B',
        confirmText: 'Y',
        cancelText: 'N',
      },
      ['T', 'C', 'N', 'B'],
      'N',
      ['closeAlert', 1],
    ],
    [
      'showAlert',
      { title: ['T'], content: {}, message: 5, confirmText: 'Y', cancelText: '' },
      ['5', 'Y'],
      'Y',
      ['closeAlert', 0],
    ],
    ['showPrompt', null, ['请输入', '取消', '确定'], '取消', ['closePrompt', 1, '']],
    [
      'showPrompt',
      { title: 'T', message: 'M', buttonLabels: ['Y', 'N'] },
      ['T', 'M', 'N', 'Y'],
      'Y',
      ['closePrompt', 0, ''],
    ],
    [
      'showActionSheet',
      {},
      ['请选择', '没有可选择的项', '取消'],
      '没有可选择的项',
      ['closeActionSheet', -1],
    ],
    [
      'showActionSheet',
      { title: 'T', cancelButton: 'N', itemList: ['A', '', 3] },
      ['T', 'A', '-', '3', 'N'],
      '3',
      ['closeActionSheet', 2],
    ],
    [
      'showActionSheet',
      { itemList: ['A'] },
      ['请选择', 'A', '取消'],
      '取消',
      ['closeActionSheet', -1],
    ],
    ['showImgModal', { content: 'C' }, ['C', '确定'], '确定', ['closeImgModal', 0]],
    [
      'showImgModal',
      { images: ['http://a/1.png'], buttonLabels: ['Y', 'N'] },
      ['N', 'Y'],
      'N',
      ['closeImgModal', 1],
    ],
  ],
)('%s with %j shows %j', (name, options, shows, pressed, told) => {
  orderAny(name, options);
  const root = document.documentElement;
  // The root has this class just as long as a panel is open.
  expect([linesOf('panel'), root.className]).toEqual([shows, 'doc-pointer-events']);
  press(pressed);
  expect([news, linesOf('panel'), root.className]).toEqual([[told], [], '']);
});

test('keys confirm and cancel, but an Enter that ends a Chinese word does neither', () => {
  // Sent to whatever has the focus and bubbling up from there, as real keys do.
  const key = (name: string, isComposing = false) =>
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key: name, isComposing, bubbles: true }),
    );
  order('showPrompt', { maxLength: 5 });
  const input = find<HTMLInputElement>('.panel input');
  expect([document.activeElement, input.maxLength]).toEqual([input, 5]);
  input.value = '你好';
  // While a word is being composed, Enter belongs to the input method and must not send the
  // prompt.
  key('Enter', true);
  expect(news).toEqual([]);
  key('Enter');
  order('showAlert', {});
  // An alert without a cancel text has nothing for Escape to press, so no message joins that of
  // the prompt.
  key('Escape');
  expect(news).toEqual([['closePrompt', 0, '你好']]);
  order('showAlert', { cancelText: 'N' });
  key('Escape');
  expect(news.slice(1)).toEqual([['closeAlert', 1]]);
  // None of the panels opened above may leave the page locked.
  expect(document.documentElement.className).toBe('');
});

test('the image dialog turns its pictures up to the ends, and shows large what is there', () => {
  order('setConfig', config, FOLDER);
  // `setConfig` has told of the first page; without this the expectations below would see that
  // too.
  news = [];
  order('showImgModal', { images: ['http://a/1.png', 'icons/2.png', 'http://a/3.png'] });
  const image = find<HTMLImageElement>('.reel img');
  // Starts at the first picture: back stays there, then come the second and the third, and a
  // further step stays at the third.
  const seen = ['上一张', '下一张', '下一张', '下一张'].map((button) => {
    press(button);
    return image.src;
  });
  expect(seen).toEqual([
    'http://a/1.png',
    `${FOLDER}icons/2.png`,
    'http://a/3.png',
    'http://a/3.png',
  ]);
  // The picture has not loaded yet, so there is nothing to show large. jsdom loads no images,
  // hence the event by hand.
  press('查看大图');
  expect(news).toEqual([]);
  image.dispatchEvent(new Event('load'));
  press('查看大图');
  expect(news).toEqual([['viewLargeImage', 'http://a/3.png']]);
});

// The duration is rounded and kept between 2000 and 30000 ms, so 500 becomes 2000. With `duration:
// 2500.4` and `delay: 300` the toast is there from 300 to 300 + 2500 = 2800.
test.each([
  [{ title: 'T', duration: 500 }, 0, 2000],
  [{ title: 'T' }, 0, 2000],
  [{ title: 'T', duration: 60_000 }, 0, 30_000],
  [{ title: 'T', duration: 2500.4, delay: 300 }, 300, 2800],
])('the toast %j is there from %i to %i ms', (toast, from, to) => {
  const isShown = () => find('.toast').textContent === 'T';
  order('showToast', toast);
  const seen: number[] = [];
  for (let time = 0; time <= 31_000; time += 100) {
    // The first round advances by 0 ms, which still runs a timer that is due at once.
    vi.advanceTimersByTime(time && 100);
    if (isShown()) seen.push(time);
  }
  // A toast that goes at 2000 was last seen at 1900, so one step is added to the last sighting.
  expect([seen[0], (seen.at(-1) ?? 0) + 100]).toEqual([from, to]);
});

test('what the app wrote is text, a colour, or a path below its own pages; or it is nothing', () => {
  // Must come out letter for letter as text, never as an element.
  const html = '<img src=x onerror="alert(1)">';
  const tab = {
    text: html,
    pagePath: 'pages/home',
    iconPath: '../other/a.png',
    selectedIconPath: 'a.png',
  };
  orderAny(
    'setConfig',
    {
      pages: [
        null,
        { route: 7 },
        {
          route: 'pages/home',
          window: {
            navigationBarTitleText: html,
            navigationBarTextStyle: 'red; background: url(http://a)',
            navigationBarBackgroundColor: 'url(http://a)',
          },
        },
      ],
      entryPagePath: 'pages/home',
      tabBar: { list: [tab, 'x'] },
      appInfo: { datas: [] },
    },
    FOLDER,
  );
  const { style } = find('.title-bar');
  // The browser's style takes no value that is not a colour, so both stay empty.
  expect([find('.title').textContent, style.color, style.backgroundColor]).toEqual([html, '', '']);
  const icons = [...document.querySelectorAll('img')].map(({ src }) => src).filter(Boolean);
  // The path of `iconPath` leaves the app's folder and is dropped. The tab then uses the selected
  // icon for both its states, which is why the same address comes twice.
  expect(icons).toEqual([`${FOLDER}a.png`, `${FOLDER}a.png`]);
  expect(shown()).toContain('#/pages/home');

  order('setBackgroundColor', { backgroundColor: '#c8502b' });
  // Without a `title` the old one stays, while the colour changes.
  order('setNavigationBarTitle', { textStyle: 'white' });
  expect([find('.title').textContent, style.color]).toEqual([html, 'white']);
  // An order without a colour brings back the default.
  order('setBackgroundColor', {});
  expect(style.backgroundColor).toBe('');
});

// The ending must also follow a title that the app sets later, not only that of its configuration.
test('a title says when it comes from a development server', () => {
  order('setConfig', { ...config, devServerMode: true }, FOLDER);
  order('setNavigationBarTitle', { title: 'Mine' });
  expect(find('.title').textContent).toBe('Mine(dev-server)');
});
