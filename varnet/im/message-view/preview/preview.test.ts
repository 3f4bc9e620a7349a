// @vitest-environment jsdom
import { runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { PicPreviewBase, type PictureView } from './controller';
import { moved, zoomed } from './viewer/box';

const GoSearchGroupMsg = vi.fn();
/**
 * An empty address counts as not found, and the controller then shows the error picture.
 */
const getFile = vi.fn(async ({ fid }: { fid: string }) => ({
  err_code: '0',
  url: fid === 'gone' ? '' : `https://files/${fid}`,
}));

/** What the display shows, as "address status", with "<" and ">" where there is nothing further. */
function start() {
  fakePage({ action: { file: { getFile } }, io: { search: { GoSearchGroupMsg } } });
  // With every size reported as known, findPicture doesn't ask a second time, so getFile is called
  // once per search for a picture.
  Object.assign(globalThis.__zxMainStore__?.state ?? {}, {
    file: { fileInfo: { get: () => 'known' } },
  });
  const seen: string[] = [];
  const show = ({ url, status, isFirstImg, isLastImg }: PictureView) =>
    void seen.push(
      `${isFirstImg ? '<' : ''}${url.split('/').at(-1)} ${status}${isLastImg ? '>' : ''}`,
    );
  const preview = new PicPreviewBase({ open: show, update: show, isOpen: () => true });
  // A timer runs after the promises that are already waiting, so answers from the mocks have
  // arrived by then. Emptying the list leaves each call with only what is new.
  const settled = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    return seen.splice(0);
  };
  return { preview, settled };
}

afterEach(() => {
  clearPage();
  document.body.replaceChildren();
  // Clears the recorded calls but keeps getFile's implementation, so that call counts start afresh
  // in each test.
  vi.clearAllMocks();
});

/**
 * The text part without a picture must be skipped when the pictures of a message are gathered.
 */
const hit = (svr_msg_id: string, ...mids: string[]) => ({
  svr_msg_id,
  from_uid: '5',
  msg_body: JSON.stringify({ dt: [{ txt: { v: 'x' } }, ...mids.map((mid) => ({ img: { mid } }))] }),
});

test('pages through the pictures on the page, and on to older ones of the conversation', async () => {
  document.body.innerHTML = ['b', 'c']
    .map(
      (fid) =>
        `<img src="https://thumbs/${fid}" data-fid="${fid}" data-fuid="5" data-msg-id="m-${fid}">`,
    )
    .join('');
  const { preview, settled } = start();
  const clicked = { fid: 'c', fuid: '5', msgId: 'm-c', thumbnailUrl: 'https://thumbs/c' };
  const conversation = { sessionId: '9', sessionType: '2' };
  // The page yields b and c, and the clicked c is dropped as a duplicate. The viewer begins at
  // index 1, the newest, hence the ">" and no "<".
  preview.open({ imgs: [clicked], defFid: 'c', imgsSelector: 'img[data-fid]', ...conversation });
  expect(await settled()).toEqual(['c loading>', 'c done>']);
  await preview.turn('up');
  expect(await settled()).toEqual(['b loading', 'b done']);

  const hits = [hit('m-a', 'a1', 'a2'), hit('m-z', 'z')];
  GoSearchGroupMsg.mockResolvedValueOnce({ datas: { count: '2', total: '7', hits } });
  await preview.turn('up');
  // The hits come newest message first and are turned round to z, a1, a2. They go before b and c,
  // and the viewer lands on index 2, a2, right next to b.
  expect(await settled()).toEqual([expect.stringContaining('loading'), 'a2 done']);
  expect(GoSearchGroupMsg.mock.lastCall?.[0]).toMatchObject({
    gid: '9',
    svr_msg_id: 'm-b',
    up: 'true',
    size: 10,
    msg_type: '4,19',
  });

  // Two letters, two turns: from a2 to a1, then to z.
  for (const _ of 'az') await preview.turn('up');
  await settled();
  // A total no larger than the count marks the end, so z gets its "<" though no picture was added.
  GoSearchGroupMsg.mockResolvedValueOnce({ datas: { count: '0', total: '0', hits: [] } });
  await preview.turn('up');
  expect(await settled()).toEqual(['<z done']);
  // One request each for c, b, a2, a1 and z: an address once found stays with its picture.
  expect(getFile).toHaveBeenCalledTimes(5);
});

test('what was deleted here is left out, and a page without anything else is passed over', async () => {
  const { preview, settled } = start();
  const { store } = await import('../../store');
  runInAction(() => store.state.message.delMsgIds.set('m-b', 1));
  document.body.innerHTML = '<p class="is-deleted-msg"><img data-fid="d"></p><img data-fid="x">';
  const conversation = { sessionId: '9', sessionType: '2' };
  const imgs = [{ fid: 'c', fuid: '5', msgId: 'm-c' }];
  preview.open({ imgs, defFid: 'c', imgsSelector: 'img[data-fid]', ...conversation });
  await preview.turn('up');
  expect((await settled()).at(-1)).toBe('x done');

  preview.open({ imgs, ...conversation });
  // The first page holds only the deleted m-b. It is empty but not the last, so the search goes on
  // from m-b by itself, and one turn reaches a.
  for (const id of ['b', 'a']) {
    const datas = { count: '1', total: '9', hits: [hit(`m-${id}`, id)] };
    GoSearchGroupMsg.mockResolvedValueOnce({ datas });
  }
  await preview.turn('up');
  expect((await settled()).at(-1)).toBe('a done');
  expect(GoSearchGroupMsg.mock.lastCall?.[0]).toMatchObject({ svr_msg_id: 'm-b' });
  // The store is shared between the tests, and the next one needs m-b to be there.
  runInAction(() => store.state.message.delMsgIds.clear());
});

test('who goes on before the older pictures have come loses none of them', async () => {
  const { preview, settled } = start();
  const conversation = { sessionId: '9', sessionType: '2' };
  preview.open({ imgs: [{ fid: 'c', fuid: '5', msgId: 'm-c' }], ...conversation });
  const hits = [hit('m-b', 'b'), hit('m-a', 'a')];
  GoSearchGroupMsg.mockResolvedValue({ datas: { count: '2', total: '2', hits } });
  // The second turn returns at once because the first is still extending. Were both to search, the
  // second would find a and b already known, keep only a, and put it before the old list of c
  // alone: b would be gone.
  await Promise.all([preview.turn('up'), preview.turn('up')]);
  expect((await settled()).at(-1)).toBe('b done');
});

test('what arrives for a picture that nobody looks at any more changes nothing', async () => {
  const { preview, settled } = start();
  preview.open({ imgs: [{ fid: 'a', fuid: '5' }] });
  preview.open({
    imgs: [
      { fid: 0, originUrl: 'https://x/1' },
      { fid: 1, originUrl: 'https://x/2' },
    ],
  });
  // The first entry is a's loading view. The address that arrives for a is dropped, since a is no
  // longer the current picture.
  expect((await settled()).slice(1)).toEqual(['<1 done']);
  preview.close();
  await preview.turn('down');
  expect(await settled()).toEqual([]);
});

test('a picture that nobody can find is shown as gone, and the others stay in reach', async () => {
  const { preview, settled } = start();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  preview.open({
    imgs: [
      { fid: 'gone', fuid: '5' },
      { fid: 1, originUrl: 'https://x/2' },
    ],
  });
  // A failed search ends as the error picture with the status "done".
  expect(await settled()).toEqual([
    expect.any(String),
    expect.stringMatching(/^<img-error.* done$/),
  ]);
  await preview.turn('down');
  expect(await settled()).toEqual(['2 done>']);
});

test('a picture that nobody could give over a broken line comes once that is back', async () => {
  const { preview, settled } = start();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Only the first request fails. No address is kept for the picture then, so renew asks again and
  // gets the usual answer.
  getFile.mockResolvedValueOnce({ err_code: '-1', url: '' });
  preview.open({ imgs: [{ fid: 'a', fuid: '5' }] });
  expect((await settled()).at(-1)).toMatch(/^<img-error/);
  preview.renew();
  expect((await settled()).at(-1)).toBe('<a done>');
});

const box = { left: 100, top: 100, width: 200, height: 100 };

// Growing by 15 percent makes 200 by 100 into 230 by 115, with the pointer at the centre. With a
// natural width of 9 the limit is 225, less than 230, so the box stays as it was.
test.each([
  ['grows around the pointer', true, 200, { left: 85, top: 93, width: 230, height: 115 }],
  ['never grows beyond 25 times its width', true, 9, box],
])('the picture %s', (_, isLarger, natural, expected) => {
  const next = zoomed(box, isLarger, { x: 200, y: 150 }, natural);
  expect({ ...next, width: Math.round(next.width), height: Math.round(next.height) }).toEqual(
    expected,
  );
});

test('a picture is never lost: some of it stays on the page, and it keeps a size', () => {
  const page = { width: 800, height: 600 };
  // Ten pixels stay in sight each way: 200 - 190 at the left edge, 600 - 590 at the bottom.
  expect(moved(box, { x: -9999, y: 9999 }, page)).toMatchObject({ left: -190, top: 590 });
  const small = { ...box, width: 11, height: 30 };
  // The very same box comes back, not a copy, when it can't shrink further.
  expect(zoomed(small, false, { x: 0, y: 0 }, 11)).toBe(small);
});
