// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import type { DownloadNews } from '../../../shared/host/zx-funs/downloads';
import { clearPage } from '../../../shared/page/page.fake';
import type { MessageBody, MessageRecord, SessionRecord } from '../../../shared/types';
import type { ForwardRequest } from '../../pickers';
import { startStore } from '../../store/store.fake';

/**
 * The factories of `vi.mock` run before the module's own constants exist, so what they use is made
 * by `vi.hoisted`. The chosen path holds a space, which must come through the download links
 * unchanged.
 */
const host = vi.hoisted(() => ({
  isDesktop: true,
  choosePath: vi.fn(async (): Promise<string | false> => '/tmp/a b'),
  downloadURL: vi.fn((_link: string) => true),
  openFile: vi.fn(),
}));
// The fakes are laid over the real module, whose other members stay as they are.
vi.mock(import('../../../shared/host/zx-funs'), async (load) => ({
  default: Object.assign((await load()).default, host),
}));

// Toasts and dialogs can stand outside the rendered tree, so the body is emptied as well. Clearing
// the mocks lets `lastCall` and the call counts speak of one test alone.
afterEach(() => {
  cleanup();
  clearPage();
  document.body.replaceChildren();
  globalThis._zxToasts = undefined;
  vi.clearAllMocks();
});

/**
 * Keeps the request instead of opening a picker; the tests then play the picker's part by calling
 * `onCallback` themselves.
 */
const forwardMessage = vi.hoisted(() => vi.fn<(request: ForwardRequest) => void>());
vi.mock(import('../../pickers'), () => ({ forwardMessage }));

const GROUP = { id: '20', type: '2', title: '桌面端' } as SessionRecord;
/**
 * Each entry is a message's type and content. The two images share an id but not a name, so they
 * count as one file. The id in `hostile` contains an ampersand and must arrive as a single value.
 * The text in `recalled` must not turn up in what is forwarded.
 */
const messages: Record<string, [type: number, dt: MessageBody['dt']]> = {
  text: [1, [{ txt: { v: 'a &amp; b', ft: {} } }]],
  image: [4, [{ img: { mid: 'm', n: 'x.png', s: 9 } }]],
  sameImage: [4, [{ img: { mid: 'm', n: 'y.png', s: 9 } }]],
  hostile: [13, [{ file: { mid: '7&path=/etc', n: 'x' } }]],
  mixed: [19, [{ txt: { v: 'c' } }, { img: { mid: 'n' } }]],
  card: [10, [{ nameCard: { uid: '6', n: '王五' } }]],
  place: [7, [{ location: { place: 'p' } }]],
  recalled: [11, [{ tips: { content: { event: 'recallMsg', notify: 'secret' } } }]],
};

/**
 * Starts a store with the group's selection open, ticks the named messages in it and draws the
 * bar. Collecting answers false here, as a refusing server would.
 */
async function start(names: string, mainInfo = {}) {
  const page = await startStore({
    login: { uid: '1', name: '张三', imgUrlPrefix: 'https://f/' },
    mainInfo,
    action: { mainInfo: { currNavIsMsg: () => true } } as never,
  });
  const addCollection = vi.spyOn(page.action.collection, 'addCollection').mockResolvedValue(false);
  const { message } = page.action;
  runInAction(() => page.state.session.sessionInfo.set('20', GROUP));
  message.openMultiSelect('20');
  // The last message is the oldest. Each two are written within one second.
  names.split(' ').forEach((name, at) => {
    const [type, dt] = messages[name] ?? [1, []];
    const msg = { r: { type: String(type) }, u: { uid: '5', n: '李四' }, dt };
    // For 'card text recalled' the times are 90, 90 and 89 and the orders 90, 89 and 88. Sorted by
    // time and then by order, the text comes before the card, although the card was ticked first.
    const record: MessageRecord = {
      serverId: name,
      type: String(type),
      time: 90 - Math.floor(at / 2),
      msgOrder: String(90 - at),
      msg,
    };
    message.messageUpdate(name, record);
    message.addMultiSelect('20', name);
  });
  const { MultiSelectBar } = await import('.');
  render(<MultiSelectBar session={GROUP} />);
  const isOpen = () => page.state.message.multiMsgIds.has('20');
  return { ...page, addCollection, isOpen };
}

/**
 * The asynchronous `act` lets the promises that a click sets off run on and their updates be drawn
 * before the test looks.
 */
const press = (name: string) => act(async () => void fireEvent.click(screen.getByText(name)));

test.each([
  ['text', '合并转发 逐条转发 转到团队 收藏 快捷操作 更多'],
  ['card', '合并转发 逐条转发 转到团队 更多'],
  ['recalled', ''],
  ['place', '合并转发 逐条转发 转到团队 收藏 更多'],
])('with "%s" ticked, "%s" can be done', async (names, expected) => {
  await start(names);
  const enabled = screen.getAllByRole<HTMLButtonElement>('button').filter((one) => !one.disabled);
  // The close button is enabled too but has no text, so empty titles are dropped. With only a
  // recalled message ticked nothing else is left.
  const titles = enabled.map(({ textContent }) => textContent).filter(Boolean);
  expect(titles.join(' ')).toBe(expected);
});

test('messages go on as one, the oldest first, and what was recalled meanwhile stays', async () => {
  const { isOpen } = await start('card text recalled');
  expect(screen.getByRole('status').textContent).toBe('已选中 2 条消息');
  await press('合并转发');
  const [request] = forwardMessage.mock.lastCall ?? [];
  expect(request?.messages).toEqual([
    {
      r: { type: '17' },
      client_dt: [
        {
          key: 'combine',
          text: '群聊的聊天记录',
          msgs: [
            expect.objectContaining({ dt: [{ txt: { v: 'a &amp; b' } }] }),
            expect.objectContaining({ r: { type: '10' } }),
          ],
          sum: ['李四：a &amp; b', '李四：[名片]'],
        },
      ],
    },
  ]);
  // Searches the whole request, so the recalled text may not hide in the summary either.
  expect(JSON.stringify(request)).not.toContain('secret');
  // The picker's answer decides: false leaves the ticks, true ends the selection.
  request?.onCallback?.(false);
  expect(isOpen()).toBe(true);
  act(() => request?.onCallback?.(true));
  expect(isOpen()).toBe(false);
});

test('messages that are too large together aren’t forwarded as one', async () => {
  const { state } = await start('text');
  const { buildCombineMessage, sizeOf } = await import('../../send/merged');
  const message = state.message.messageInfo.get('text') as MessageRecord;
  // Copies the ticked message with a text of the given length, so that only the letters change its
  // size.
  const saying = (length: number): MessageRecord => {
    const dt = [{ txt: { v: 'x'.repeat(length) } }];
    return { ...message, msg: { ...message.msg, dt } };
  };
  // Each letter stands in the message and in its summary.
  const rest = 102_400 - sizeOf(buildCombineMessage('群聊的聊天记录', [saying(0).msg]));
  // The text that is too long goes first, because the calls add up over the loop: none after it,
  // one after the text that fits.
  for (const [length, times] of [
    [Math.floor(rest / 2) + 1, 0],
    [Math.floor(rest / 2), 1],
  ] as const) {
    // Replacing the message in the store is enough, since the bar prefers it to the copy kept with
    // the tick.
    act(() => runInAction(() => void state.message.messageInfo.set('text', saying(length))));
    await press('合并转发');
    expect(forwardMessage).toHaveBeenCalledTimes(times);
  }
});

test('favourites that the server refused leave everything ticked', async () => {
  const { addCollection, isOpen } = await start('card text');
  await press('收藏');
  // The card was ticked as well but is missing here, as it can't be collected.
  expect(addCollection).toHaveBeenCalledWith({
    sessionData: GROUP,
    msgsData: [expect.objectContaining({ serverId: 'text' })],
  });
  expect(isOpen()).toBe(true);
});

test('files are saved once each, and the user hears when all are there', async () => {
  const { bus, isOpen } = await start('image sameImage hostile mixed', { multiSaveMixed: true });
  await press('更多');
  await press('保存');
  const links = host.downloadURL.mock.calls.map(([link]) => new URL(link));
  // The parameters stand in the link's hash, whose leading # is cut off before parsing.
  const params = links.map(({ hash }) => new URLSearchParams(hash.slice(1)));
  // The last ticked is the oldest, so the file of `mixed` comes first and the shared id of the two
  // images last, and only once. A file without a size is given 0.
  expect(params.map((one) => one.get('fid'))).toEqual(['n', '7&path=/etc', 'm']);
  expect(params.map((one) => one.get('size'))).toEqual(['0', '0', '9']);
  expect(params.every((one) => one.get('path') === '/tmp/a b')).toBe(true);
  // The selection ends once the downloads have been started, before any of them is done.
  expect(isOpen()).toBe(false);

  const tid = params[0]?.get('tid');
  // Each download reports under a name made of the batch's `tid` and the file's own id.
  const end = (fid: string, state: DownloadNews['state']) =>
    act(async () => bus.emit(`download_done_${tid}_${fid}`, { state }));
  await end('n', 'completed');
  // A cancelled file counts as finished too; the message waits only for the third one.
  await end('7&path=/etc', 'cancelled');
  expect(document.body.textContent).not.toContain('批量保存完毕');
  await end('m', 'completed');
  expect(document.body.textContent).toContain('批量保存完毕');
});

test('a user who saves texts alone is told that they have no files', async () => {
  const { isOpen } = await start('text');
  await press('更多');
  await press('保存');
  await press('确定');
  // The user isn't asked for a folder when there is nothing to put in it, and the ticks stay for
  // another action.
  expect(host.choosePath).not.toHaveBeenCalled();
  expect(isOpen()).toBe(true);
});

test('Esc ends it, before it hides the window', async () => {
  const { esc, isOpen } = await start('text');
  act(() => esc.press());
  expect(isOpen()).toBe(false);
});
