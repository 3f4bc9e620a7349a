// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ComponentType, PropsWithChildren } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { escapeText } from '../../../shared/messages/html/escape';
import { clearPage } from '../../../shared/page/page.fake';
import type {
  Alias,
  DownloadInfo,
  MessageBody,
  MessageRecord,
  WireItem,
} from '../../../shared/types';
import { answered, NOW, startStore } from '../../store/store.fake';
import type { MessageItemHandle } from '../item';

/**
 * getFile has no behaviour of its own here: beforeEach gives it one, and a test that calls
 * mockResolvedValueOnce changes just the next answer. That is how a test lets the first request
 * fail and a later one succeed.
 */
const file = vi.hoisted(() => ({
  getFile: vi.fn(),
  // Derives the address from the fid alone, without a request, so it adds nothing to the calls
  // counted on getFile.
  getFileUrlByFid: (fid: string) => `https://files/${fid}`,
}));
const host = { isDesktop: true, receive() {} };

/** Draws messages as the list does: what they show of files waits until they are in view. */
async function start() {
  // Both maps go into the store's file state and back to the test, which can thus put in a
  // download before it draws the message.
  const downloadInfo = new Map<string, DownloadInfo>();
  const downingInfo = new Map<string, DownloadInfo>();
  const getNames = vi.fn(async (_: string[]) => answered());
  const page = await startStore({ users: { 1: {} }, action: { file, userInfo: { getNames } } });
  Object.assign(globalThis.__zxMainStore__?.state ?? {}, {
    file: { fileInfo: new Map(), downloadInfo, downingInfo },
  });
  // Loaded only now because a static import would run the module before startStore and the file
  // state above are in place.
  const { MessageItem } = await import('../message-item');
  const draw = (
    type: string,
    item: object,
    more: Partial<MessageRecord> = {},
    wrapper?: ComponentType<PropsWithChildren>,
  ) => {
    const parts: { item: MessageItemHandle | null } = { item: null };
    // more.msg is spread last, so a test replaces whole fields: one that passes only u keeps the
    // type and the item given here, while one that passes dt drops the item.
    const msg: MessageBody = { r: { type }, u: { uid: '5' }, dt: [{ ...item }], ...more.msg };
    // msg stands after the spread of more; the other way round, more.msg would replace the merged
    // body and its defaults would be lost.
    const data = { type, fromId: '5', serverId: '9', msgOrder: '3', ...more, msg };
    const shown = render(
      <MessageItem
        ref={(handle) => {
          // React hands over null when the message is unmounted, which is why look reaches for the
          // handle with "?.".
          parts.item = handle;
        }}
        data={{ ...data, hasLazyLoad: 1 }}
        sessionData={{ id: '5', type: '1' }}
      />,
      { wrapper },
    );
    // Plays the list's part when a message comes into view. The async act also lets the promises
    // that this starts settle before the test goes on.
    const look = () => act(async () => parts.item?.lazyLoad());
    return { ...shown, look };
  };
  return { ...page, draw, downloadInfo, downingInfo, getNames };
}

beforeEach(() => {
  Object.assign(window, { _zx_funs: host });
  // Files the address before it answers, under a key that depends on the size asked for: fid "7"
  // with image_type "l" goes under "7_l", without image_type under "7".
  file.getFile.mockImplementation(async ({ fid, image_type }) => {
    const key = image_type ? `${fid}_${image_type}` : fid;
    globalThis.__zxMainStore__?.state.file.fileInfo.set(key, 'https://files/new');
    return { err_code: '0', url: 'https://files/new' };
  });
});
afterEach(() => {
  // Unmounts while the page's globals are still there; clearPage comes after it. Real timers must
  // return because several tests fake them, and the calls are cleared so that the next test counts
  // from zero.
  cleanup();
  clearPage();
  vi.useRealTimers();
  vi.clearAllMocks();
});

const picture = () => screen.getByAltText('[图片]') as HTMLImageElement;
/**
 * The defaults describe a very wide, flat picture. A test overrides single fields, and ext:
 * undefined takes the extension away.
 */
const image = (more: object = {}) => ({ img: { mid: '7', w: 1000, h: 10, ext: 'png', ...more } });

// Scaling 1000 by 10 down to a width of 320 would leave a height of 3.2, yet 36 is expected: a
// flat picture keeps a least height. The second look proves that coming into view again sends no
// second request.
test('a picture has its room at once, and is asked for when it comes into view', async () => {
  const { draw } = await start();
  const { look, container } = draw('4', image());
  const frame = container.querySelector<HTMLElement>('.pic-frame');
  expect(frame?.style.cssText).toContain('width: 320px');
  expect(frame?.style.aspectRatio).toBe('320 / 36');
  expect(file.getFile).not.toHaveBeenCalled();
  await look();
  await look();
  expect(file.getFile.mock.calls).toEqual([
    [{ fuid: '5', fid: '7', cachePriority: true, image_type: 'l' }],
  ]);
  expect(picture().src).toBe('https://files/new');
});

// Without an extension the request has no image_type, whereas the png of the test before asks for
// size "l".
test('a GIF and a sticker come whole', async () => {
  const { draw } = await start();
  await draw('4', image({ ext: undefined })).look();
  expect(file.getFile).toHaveBeenCalledWith({ fuid: '5', fid: '7', cachePriority: true });
});

test('an address that has run out is replaced without a word', async () => {
  const { draw } = await start();
  await draw('4', image(), { url: 'https://files/old' }).look();
  expect(picture().src).toBe('https://files/old');
  // The address that came with the message is shown first and fails here. The request that follows
  // has cachePriority false, unlike the first requests of the other picture tests, which have it
  // true.
  await act(async () => fireEvent.error(picture()));
  expect(file.getFile.mock.lastCall?.[0]).toMatchObject({ cachePriority: false });
  expect(picture().src).toBe('https://files/new');
});

// The last column counts all requests, the first included. Code "-3" is worth a second try once
// the connection is back; a refusal by the server is final, so the count stays at 1.
test.each([
  ['nobody has answered', { err_code: '-3' }, 2],
  ['the server says why not', { err_code: '8', err_msg: 'gone' }, 1],
])('after a broken link a picture is asked for again, where %s', async (_, answer, times) => {
  const { draw, bus } = await start();
  file.getFile.mockResolvedValueOnce(answer);
  await draw('4', image()).look();
  // Faked only after the first request has settled, so that the wait of 300 ms covers just what
  // the bus event sets going.
  vi.useFakeTimers();
  bus.emit('pellinWebSocketRebirth');
  await act(() => vi.advanceTimersByTimeAsync(300));
  expect(file.getFile).toHaveBeenCalledTimes(times);
});

/**
 * The total is 8 bytes: download(3) is 37.5 percent and reads as 38%, and download(8) is complete,
 * which turns the line into the offer to open the file.
 */
const download = (receivedBytes: number): DownloadInfo => ({
  state: 'progressing',
  savePath: '/a',
  totalBytes: 8,
  receivedBytes,
  ts: 1,
});
/**
 * 1536 bytes are 1.5 times 1024, hence the "1.5KB" that is expected right behind the name.
 */
const pdf = { file: { mid: '7', n: 'a.PDF', ext: 'PDF', s: 1536 } };

// Columns: the line, the message's fields, the server's answer and the download. In the row with
// 62% both an upload and a download of 3 bytes are present, and the upload wins, or the line would
// tell 38%. A read progress of 12.3 shows as 12%.
test.each<[string, Partial<MessageRecord>, object | undefined, DownloadInfo | undefined]>([
  ['下载', {}, undefined, undefined],
  ['下载中(38%)...', {}, undefined, download(3)],
  ['打开文件', {}, undefined, download(8)],
  ['文件异常，可能已清理', {}, { err_code: '8' }, undefined],
  ['资源获取超时，请30秒后', {}, { err_code: '8', time_remaining: 30 }, undefined],
  ['文件读取中(12%)...', { uploadLoading: true, readProgress: 12.3 }, undefined, undefined],
  ['文件上传中(62%)...', { uploadLoading: true, progressBar: 62 }, undefined, download(3)],
  ['上传失败', { uploadError: true }, undefined, undefined],
])('a file tells "%s"', async (told, message, answer, progress) => {
  const { draw, downingInfo } = await start();
  // Both the answer and the download must be in place before the message is drawn and looked at,
  // since the first request already uses them up.
  if (answer) file.getFile.mockResolvedValueOnce(answer);
  if (progress) downingInfo.set('7', progress);
  const { container, look } = draw('13', pdf, message);
  await look();
  expect(container.textContent).toContain('a.PDF1.5KB');
  expect(container.textContent).toContain(told);
});

test('a file that nobody could tell of is asked for again after a broken link', async () => {
  const { draw, bus } = await start();
  // Only the first answer is "-3". The request after the bus event gets the default answer with an
  // address, so the line changes from the lost file to the offer to download.
  file.getFile.mockResolvedValueOnce({ err_code: '-3' });
  const { container, look } = draw('13', pdf);
  await look();
  expect(container.textContent).toContain('文件异常，可能已清理');
  vi.useFakeTimers();
  bus.emit('pellinWebSocketRebirth');
  await act(() => vi.advanceTimersByTimeAsync(500));
  expect(container.textContent).toContain('下载');
});

/**
 * recallTime counts in seconds, and the recalled body travels as JSON text in notify. A test
 * replaces whole fields of that body through more.
 */
const recalled = (recallTime: number, more: object = {}) => {
  const body = { r: { type: '1' }, dt: [{ txt: { v: 'x' } }], rf: { srvMsgId: '3' }, ...more };
  const content = {
    event: 'recallMsg',
    sender: { uid: '1' },
    recallTime,
    notify: JSON.stringify(body),
  };
  return { tips: { content } };
};

// The limit is exclusive: 300 seconds ago is too late, 299 is not. Neither a body of type "5" nor
// a message whose u is somebody else gets the offer. All draws stay on the page, so the null
// covers the first three together.
test('for five minutes the user can write again what he has recalled', async () => {
  const { draw, bus } = await start();
  vi.useFakeTimers();
  const reedit = vi.fn();
  bus.on('msgReedit', reedit);
  const own = { msg: { u: { uid: '1' } } };
  const offer = () => screen.queryByText('重新编辑');
  draw('11', recalled(NOW - 300), own);
  draw('11', recalled(NOW - 299, { r: { type: '5' } }), own);
  draw('11', recalled(NOW - 299));
  expect(offer()).toBeNull();
  draw('11', recalled(NOW - 299), own);
  // If the offer is missing, the click lands on the page's body and the expectation below fails,
  // instead of fireEvent throwing on null.
  fireEvent.click(offer() ?? document.body);
  // The quote is rebuilt from the body's rf, which holds the id "3" but no text; a dash stands in
  // for that.
  expect(reedit.mock.lastCall?.[0]).toMatchObject({
    dt: [{ txt: { v: 'x' } }],
    quote: { serverId: '3', origtxt: '-' },
  });
  // One second takes the age from 299 to 300, so the offer must go by itself, without a new draw.
  act(() => void vi.advanceTimersByTime(1000));
  expect(offer()).toBeNull();
});

/**
 * Without a body originJson stays undefined, so the quote has its origtxt alone.
 */
const quote = (origtxt?: string, body?: object) => ({
  msg: { rf: { srvMsgId: '3', origtxt: { v: origtxt }, originJson: body && JSON.stringify(body) } },
});

// A readable body wins over origtxt: the "x" shows only in the last row, where the JSON holds a
// string and no object. A name that is missing reads as "-", and markup in names or texts stays as
// typed.
test.each([
  ['@李四:看 <b> 这里', undefined, '李四：看 <b> 这里'],
  [undefined, { r: { type: 1 } }, '未知消息类型'],
  ['x', { r: { type: '6' }, u: { n: '<i>' } }, '<i>：[视频]'],
  ['x', { r: { type: 19 }, dt: [{ txt: { v: 'a' } }, { img: { mid: '7' } }] }, '-：a[图片]'],
  ['x', 'no message', 'x'],
])('the quote %j with the body %j reads "%s"', async (origtxt, body, line) => {
  const { draw } = await start();
  const { container } = draw('1', { txt: { v: 'answer' } }, quote(origtxt, body as object));
  expect(container.querySelector('.quote-box')?.textContent).toBe(line);
});

test.each([
  ['as it is, whatever others say of it', { r: { type: '1' } }, {}, '李四：周五发版'],
  ['as it was before it was edited', { r: { type: '1', mts: 7 } }, {}, '王五：不发版'],
  [
    'as it was before a phone edited it',
    { r: { type: '1' } },
    { modifyStatus: '2' },
    '王五：不发版',
  ],
])('a message that the client has is quoted %s', async (_how, root, fields, line) => {
  const { draw, action } = await start();
  const msg = { ...root, u: { uid: '4', n: '李四' }, dt: [{ txt: { v: '周五发版' } }] };
  // Stored under "3", the id that quote() refers to, so the client has its own copy to set against
  // the one the quote carries.
  action.message.messageUpdate('3', { type: '1', fromId: '4', msg, ...fields });
  // Names another author and another text than the stored message. The line therefore tells which
  // copy was used: the stored one, unless its mts or modifyStatus marks it as edited.
  const forged = { r: { type: '1' }, u: { uid: '6', n: '王五' }, dt: [{ txt: { v: '不发版' } }] };
  const { container } = draw('1', { txt: { v: '好' } }, quote('@王五：不发版', forged));
  expect(container.querySelector('.quote-box')?.textContent).toBe(line);
});

test('a quote shows no more than its line holds, however much was quoted', async () => {
  const { draw } = await start();
  // 900 parts of 900 letters make 810,000 characters, of which fewer than 20,000 may reach the
  // page. The limit for a single origtxt of 100,000 is tighter: fewer than 400.
  const parts = Array.from({ length: 900 }, () => ({ txt: { v: 'W'.repeat(900) } }));
  const lengthOf = (message: object) =>
    draw('1', { txt: { v: 'answer' } }, message).container.querySelector('.quote-box')?.textContent
      ?.length;
  expect(lengthOf(quote(`@Li：${'W'.repeat(100_000)}`))).toBeLessThan(400);
  expect(lengthOf(quote('@Li：x', { r: { type: '19' }, dt: parts }))).toBeLessThan(20_000);
});

const XML = '<a href="https://a.example/?b=1&c=2">&</a>';
/** What the composer sends: a text alone with entities, and one beside pictures as it is, between line breaks. */
const sendable: [string, string, (text: string) => WireItem[]][] = [
  ['a text', '1', (text) => [{ txt: { v: escapeText(text) } }]],
  ['a text beside pictures', '19', (text) => [{ txt: { v: `\n${text}\n` } }, image()]],
];
test.each(sendable)('%s that may be sent is never folded', async (_, type, dt) => {
  const { draw } = await start();
  // Each piece fills exactly 5000 UTF-16 units; the thumb takes two, so 2500 of them fit and none
  // is cut in half. Escaping makes the markup longer, and the line breaks add two more to the text
  // beside pictures, yet neither may cause folding.
  for (const piece of [XML, '&', '中', '👍', '\n', `${XML} `]) {
    const text = piece.repeat(5000).slice(0, 5000);
    const { container } = draw(type, {}, { msg: { r: { type }, dt: dt(text) } });
    expect(container.querySelector('.msg-unfold'), piece).toBeNull();
    expect(container.querySelector('.msg-text-rest'), piece).toBeNull();
  }
});

// Counted as written, 4000 entities of six signs and the "a" make 24,001, far above the 5000 that
// stay unfolded. Counted as the letters they stand for they would be 4001, and the text would not
// fold.
test('letters that nobody writes as entities count with all their signs', async () => {
  const { draw } = await start();
  const { container } = draw('1', { txt: { v: `a${'&#769;'.repeat(4000)}` } });
  expect(container.querySelector('.msg-unfold')).not.toBeNull();
});

test.each([
  ['markup', XML],
  ['links', 'https://a.example/?b=1&c=2 '],
  ['links without blanks', '见https://a.example/?b=1&c=2，'],
  ['entities', '<&'],
])('a text that is drawn in pieces keeps its %s', async (_, piece) => {
  const { draw } = await start();
  const { WholeMessages } = await import('./height-limit');
  // repeat drops the fraction: the 42 signs of XML fit 476 times, which gives 19,992 characters.
  const text = piece.repeat(20_000 / piece.length);
  const { container } = draw('1', { txt: { v: escapeText(text) } }, {}, ({ children }) => (
    <WholeMessages value={true}>{children}</WholeMessages>
  ));
  const words = container.querySelector('.msg-copy-el');
  // More than ten elements prove that the text was split at all; without that the comparison below
  // would say little. Equal text then shows that no entity or tag was lost at a seam.
  expect(words?.childElementCount).toBeGreaterThan(10);
  expect(words?.textContent).toBe(text);
  // A link cut in two at a seam would add a second, shorter address to the set. One address is
  // expected at most, and none for the entities.
  const links = new Set([...(words?.querySelectorAll('a') ?? [])].map(({ href }) => href));
  expect(links.size).toBeLessThanOrEqual(1);
});

test('an emoji of the organisation shows as soon as the client knows it', async () => {
  const { draw, action } = await start();
  const { container } = draw('1', { txt: { v: '[加油，三组]' } });
  expect(container.querySelector('.item-emoji')).toBeNull();
  // Nothing is drawn anew by the test: the message already on the page must follow the store's
  // change itself.
  await act(async () =>
    action.emo.setEmoInfos([{ tips: '加油，三组', url: 'https://a.example/3.png' }]),
  );
  expect(container.querySelector('.item-emoji')).not.toBeNull();
});

/** Reading this text throws. */
const broken = {
  // A getter, so that drawing fails rather than the test's own setup: draw copies just the outer
  // objects and never reads v or n.
  get v(): string {
    throw new Error('broken');
  },
  get n(): string {
    throw new Error('broken');
  },
};

test('damaged messages and those that no bubble or no frame can draw read as a line', async () => {
  const { draw } = await start();
  // React logs errors that are thrown while drawing; silenced, as they are intended here.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Counts over the whole page, where earlier draws remain, so the number grows by one with each
  // message that fails.
  const lines = () => screen.getAllByText('暂不支持显示该类型的消息').length;
  draw('1', { txt: { v: 'fine' } }, { msg: { at: [{}, null as unknown as object] } });
  // Looked up in a plain object, this type would find the prototype instead of nothing. It must
  // count as an unknown type.
  draw('__proto__', {});
  expect(lines()).toBe(1);
  // Here the content throws, and further down the author, which the frame needs. Both must end as
  // one line and leave the messages beside them alone, as the last expectation confirms.
  draw('1', { txt: broken });
  expect(lines()).toBe(2);
  draw('1', { txt: { v: 'lost' } }, { msg: { u: broken } });
  expect(lines()).toBe(3);
  expect(screen.getByText('fine')).toBeTruthy();
});

// The item is empty, so whatever can be read comes from the type alone.
test.each([
  ['7', '共享位置'],
  ['8', '[Link]'],
  ['10', '推荐了'],
  ['12', '[应用消息]'],
  ['15', '[强通知]'],
  ['17', '聊天记录'],
  ['18', '[小程序]'],
  ['19', '[未知消息类型]'],
])('of a damaged message of type %s its line is left', async (type, line) => {
  const { draw } = await start();
  const { container } = draw(type, {});
  expect(container.textContent).toContain(line);
});

test('a tip calls people as the user calls them now', async () => {
  const { draw } = await start();
  const { observable } = await import('mobx');
  const aliases = observable.map<string, Alias>();
  // Set before the message is drawn and observable, so that an alias that arrives later can redraw
  // the tip.
  globalThis.__zxMainAlias__ = aliases;
  const content = { event: 'leave', sender: { uid: '5', name: 'Li Si' } };
  const { container } = draw('11', { tips: { content } });
  expect(container.textContent).toContain('Li Si退出了群聊');
  await act(async () => void aliases.set('5', { alias: 'Old Li', description: '' }));
  expect(container.textContent).toContain('Old Li退出了群聊');
});

test('whom a notice names or a message quotes and nobody knows is asked for, together with others', async () => {
  const { draw, getNames } = await start();
  // Faked before the draws, so that no waiting request goes out between them and all names can
  // gather.
  vi.useFakeTimers();
  const people = (...uids: string[]) => uids.map((uid) => ({ uid, n: `N${uid}` }));
  const invite = (receiver: object) => ({
    tips: { content: { event: 'invite', sender: { uid: '1' }, receiver } },
  });
  // The first two notices share "77", and the second also names the user, "1". The one request
  // must hold "77" once and leave "1" out, with the quoted author "99" at its end.
  draw('11', invite(people('66', '77')));
  draw('11', invite(people('77', '1', '88')));
  draw('1', { txt: { v: '好' } }, quote('x', { r: { type: '1' }, u: { uid: '99', n: '王五' } }));
  await act(() => vi.advanceTimersByTimeAsync(30_000));
  // Those whom earlier tests have named may be asked for at any moment, too.
  const asked = getNames.mock.calls.flat().filter((uids) => uids.includes('66'));
  expect(asked).toEqual([['66', '77', '88', '99']]);
});
