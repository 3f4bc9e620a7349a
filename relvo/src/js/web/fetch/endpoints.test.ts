import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Rec } from '../../types';
import { File as FileFacade } from '../api/file';
import { Workbench } from '../api/workbench';
import { geData } from '../data-handle/main';
import * as cloudContacts from './cloudContacts';
import * as collection from './collection';
import * as conference from './conference';
import * as contacts from './contacts';
import * as file from './file';
import * as schedule from './schedule';
import * as user from './user';
import * as workbench from './workbench';

let sent: string;
let answer: () => Response;

beforeEach(() => {
  const addrConf = {
    web_client: ['http://client'],
    web_go: ['http://go'],
    web_open: ['http://open'],
  };
  Object.assign(geData, { uid: '11', access_token: 't', addrConf });
  answer = () => Response.json({ err_code: '0' });
  vi.stubGlobal('fetch', async (address: string, { body = '' }: { body?: string }) => {
    sent = `${address} ${decodeURIComponent(body)}`;
    return answer();
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

it.each<[string, () => Promise<Rec>, string[]]>([
  [
    'own favourites',
    () => collection.getCollectionList({ target_uid: '', page_size: 15 }),
    ['http://go/collection/list', '"target_uid":"11"', '"page_size":"15"', '"access_token":"t"'],
  ],
  [
    'favourites of another',
    () => collection.removeCollection({ target_uid: '12' }),
    ['"target_uid":"12"'],
  ],
  ['own reminders', () => schedule.addSchedule(), ['"rid":[]', '"target_uid":"11"']],
  [
    'reminders of nobody',
    () => schedule.getScheduleId({ rid: ['a', 'b'], target_uid: '' }),
    ['http://client/reminder/getreminderbyid', 'rid[]=a&rid[]=b', 'target_uid=&'],
  ],
  [
    'a sign-on without an app',
    () => workbench.getAppSsoUrl({ type: 1, head_action: '' }),
    ['http://open/v1/sso/sign_in?', '&appid=&', '&type=1&head_action='],
  ],
  ['a small picture', () => file.getImgUrl({ fid: 'f' }), ['&fid=f&w=100&h=100']],
  [
    'recognition under an id of its own',
    () => file.imageOcr({ img_datas: ['x'], trans_id: 'T' }),
    ['"img_datas":["x"]', '"request_id":"T"'],
  ],
])('asks for %s', async (_, call, expected) => {
  await call();
  for (const part of expected) expect(`${sent}&`).toContain(part);
});

it('gives up what never comes, and no changes: they may be done', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  const lists = {
    favourites: collection.getCollectionList(),
    'people of other organisations': cloudContacts.searchCorpsUser(),
    'partner organisations': contacts.getCollapse({ ip: 'http://client' }),
    'organisations of the cluster': cloudContacts.getClusterList(),
    'who has forgotten a password': user.getUserInfoAccount({ host: 'http://client' }),
    'the place in a meeting': conference.ping(),
    reminders: schedule.getSchedule(),
  };
  const ended = vi.fn();
  for (const [name, list] of Object.entries(lists)) {
    void list.then(({ err_code }) => ended(name, err_code));
  }
  void collection.removeCollection().then(ended);
  void schedule.addSchedule().then(ended);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ended.mock.calls).toEqual(Object.keys(lists).map((name) => [name, '-5']));
  vi.useRealTimers();
});

it('waits for a long list on a slow line, and gives up one that stops half-way', async () => {
  vi.useFakeTimers();
  const slow = new ReadableStream({
    start(body) {
      setTimeout(() => {
        body.enqueue(new TextEncoder().encode('{"err_code":"0"}'));
        body.close();
      }, 90_000);
    },
  });
  const ended = vi.fn();
  for (const body of [slow, new ReadableStream()]) {
    const headers = { 'content-type': 'application/json' };
    vi.stubGlobal('fetch', async () => new Response(body, { headers }));
    void collection.getCollectionList().then(({ err_code }) => ended(err_code));
  }
  await vi.advanceTimersByTimeAsync(180_000);
  expect(ended.mock.calls).toEqual([['0'], ['-5']]);
  vi.useRealTimers();
});

it('makes a record of an address, and of a missing server for previews', async () => {
  answer = () => new Response('http://x/f', { headers: { 'content-type': 'text/html' } });
  const files = new FileFacade({ socket: {} as never });
  const url = 'http://x/f';
  expect(await files.GoGetFile({ fid: 'f' })).toMatchObject({ url, res: { err_code: '0' } });

  vi.spyOn(console, 'error').mockImplementation(() => {});
  delete geData.addrConf.web_go;
  expect(await files.GoGetFilePreview({ fid: 'f' })).toMatchObject({
    err_msg: '代码错误',
    res: { err_msg: '文件下载失败' },
  });
});

it.each(['<html><body>Log in</body></html>', 'Please log in'])(
  'takes no page for an address: %s',
  async (page) => {
    answer = () => new Response(page, { headers: { 'content-type': 'text/html' } });
    const found = await file.getFile({ fid: 'f' });
    expect(found).toMatchObject({ err_msg: '代码错误' });
    expect(found.url).toBeUndefined();
  },
);

it('takes an address that ends its line', async () => {
  answer = () => new Response('http://x/f\n', { headers: { 'content-type': 'text/html' } });
  expect(await file.getFile({ fid: 'f' })).toEqual({ err_code: '0', url: 'http://x/f' });
});

it('tells a callback the bare answer, whose failure is that of the call', async () => {
  const { GoGetAppList } = new Workbench({ socket: {} as never });
  const told = vi.fn();
  expect(await GoGetAppList({}, told)).toMatchObject({ res: { err_code: '0' } });
  expect(told).toHaveBeenCalledExactlyOnceWith({ err_code: '0' });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const broken = () => {
    throw new Error('broken');
  };
  expect(await GoGetAppList({}, broken)).toMatchObject({ err_msg: '代码错误' });
});
