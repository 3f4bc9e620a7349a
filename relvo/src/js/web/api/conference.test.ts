import { EventEmitter } from 'node:events';
import { get } from 'lodash-es';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { InitSockets } from '../../entry';
import type { Rec } from '../../types';
import { geData } from '../data-handle/main';

const io = new InitSockets();
const people: Rec[] = [
  { uid: '10', name: 'Ten', avatar_url: 'url-10' },
  { uid: '11', name: 'Eleven', avatar_url: 'url-11' },
];
const GoGetUserInfo = vi.fn(async () => ({ res: { err_code: '0' }, users: people }));
Object.assign(io.user, { GoGetUserInfo });

let datas: unknown;
beforeEach(() => {
  geData.addrConf = { web_client: ['http://x'] };
  vi.stubGlobal('fetch', async () => Response.json({ err_code: '0', datas }));
  GoGetUserInfo.mockClear();
});
afterEach(() => {
  vi.unstubAllGlobals();
});

it('says who is in a meeting and who asked them in', async () => {
  datas = {
    creator: '10',
    users: [
      { uid: '11', inviter: '10' },
      { uid: '12', status: '1' },
    ],
  };
  expect((await io.conference.GoInvite({ room_id: 5 })).datas).toEqual({
    creator: '10',
    creator_info: people[0],
    users: [
      { ...people[1], inviter: '10', inviter_info: people[0] },
      { uid: '12', status: '1', name: '', avatar_url: '' },
    ],
  });
  const mask = ['avatar', 'name', 'uid', 'label'];
  expect(GoGetUserInfo.mock.calls).toEqual([[{ uids: ['10', '11', '10', '12'], mask }]]);

  datas = {};
  expect((await io.conference.GoGetMyList()).datas).toEqual({ users: [] });
  expect(GoGetUserInfo).toHaveBeenCalledOnce();
});

it('hears of invitations apart from changes, and of nothing else', async () => {
  const heard: unknown[][] = [];
  const { ToInvite, ToStatusChange } = io.conference;
  ToInvite.on((push) => heard.push(['invite', get(push, 'notice.content.datas')]));
  ToStatusChange.on((push) => heard.push(['change', get(push, 'notice.content.datas')]));
  const link = new EventEmitter();
  io.ReOn(link as never);
  const notice = (protocol: number, event: number, users?: Rec[]) =>
    link.emit('10024', {
      notice: JSON.stringify({ protocol, content: { event, datas: { users } } }),
    });

  notice(1007, 1);
  notice(14001, 11001);
  notice(1100, 11001, [{ uid: 10 }]);
  notice(1100, 11002, [{ uid: 11 }]);
  await vi.waitFor(() => expect(heard).toHaveLength(2));
  expect(heard).toEqual([
    ['invite', { users: [people[0]] }],
    ['change', { users: [people[1]] }],
  ]);
  // Each event looks the members of each meeting up, and nobody else.
  expect(GoGetUserInfo).toHaveBeenCalledTimes(4);
});

it('tells of a meeting in the order of its news, and waits 3 s for names at most', async () => {
  vi.useFakeTimers();
  const statuses: unknown[] = [];
  io.conference.ToStatusChange.on((push) =>
    statuses.push(get(push, 'notice.content.datas.users[0]')),
  );
  const link = new EventEmitter();
  io.ReOn(link as never);
  const silence = () => new Promise<never>(() => {});
  // Each of the two events looks up for itself.
  GoGetUserInfo.mockImplementationOnce(silence).mockImplementationOnce(silence);
  for (const status of ['1', '2']) {
    const content = { event: 11002, datas: { users: [{ uid: '10', status }] } };
    link.emit('10024', { notice: JSON.stringify({ protocol: 1100, content }) });
  }
  await vi.advanceTimersByTimeAsync(2900);
  expect(statuses).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  vi.useRealTimers();
  expect(statuses).toMatchObject([
    { status: '1', name: '' },
    { status: '2', name: 'Ten' },
  ]);
});
