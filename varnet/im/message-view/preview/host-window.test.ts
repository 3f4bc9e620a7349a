// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import type { ZxBridge } from '../../../../host/channel';
import type { PictureView } from './controller';

const send = vi.fn(async () => undefined);
// Static imports run before this assignment, so the tests import host-window themselves, once the
// bridge is there.
window.zxBridge = {
  picEvtKey: 'pic-preview-evt',
  hostChannel: { on: vi.fn(), removeListener: vi.fn() },
  send,
} as unknown as ZxBridge;

const view = (url: string, status: PictureView['status']): PictureView => ({
  url,
  status,
  isMultiple: false,
  isFirstImg: true,
  isLastImg: true,
  width: 30,
  height: 20,
});

/** What the host was asked to show, and whether the window stays as it is for it. */
const told = async () => {
  // The host is told only after the address has been worked out, which takes at least a promise.
  await vi.waitFor(() => expect(send).toHaveBeenCalled());
  // Taking the calls out makes the next wait look for new requests instead of passing on old ones.
  const requests = send.mock.calls.splice(0) as unknown as [string, Record<string, unknown>][];
  return requests.map(([, { datas, tag, width }]) => [
    Reflect.get(Object(datas), 'url'),
    tag,
    width,
  ]);
};

test('the window opens also when the full picture is there before the small one can be handed over', async () => {
  const { hostWindow } = await import('./host-window');
  const display = hostWindow(() => {});
  let arrive = (_small: Response) => {};
  vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => (arrive = resolve)));
  display.open(view('blob:small', 'loading'));
  display.update(view('https://files/full', 'done'));
  // No tag, although this came through update: the small picture was never handed over, so the
  // first request that gets through opens the window.
  expect(await told()).toEqual([['https://files/full', undefined, 30]]);

  // The large picture was faster: the small one no longer counts.
  arrive(new Response('small'));
  display.update(view('https://files/next', 'done'));
  expect(await told()).toEqual([['https://files/next', 'turnThePage', 30]]);
});

test('the window opens also for a picture that the page has lost, and says so there', async () => {
  const { hostWindow } = await import('./host-window');
  vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('Failed to fetch')));
  hostWindow(() => {}).open(view('blob:lost', 'done'));
  // Reading the blob fails, so its own address is handed over unchanged.
  expect(await told()).toEqual([['blob:lost', undefined, 30]]);
});
