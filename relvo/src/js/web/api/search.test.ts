import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Rec } from '../../types';
import { geData, SELF } from '../data-handle/main';
import { Search } from './search';

/** Organisations, groups and people of two clouds. */
const [own, foreign] = ['369504626409473', '387096812453889'];

let answer: Rec;
let sent: URLSearchParams;
const GoGetUserAvatarUrls = vi.fn(async ({ fids }: { fids: string[] }) => ({
  err_code: '0',
  datas: Object.fromEntries(fids.map((fid) => [fid, `url-${fid}`])),
}));
const user = {
  GoGetUserAvatarUrls,
  // Returns copies in the order of the hits, so an address in a result proves that the code
  // carried it over to its own hit.
  _getUserAvatarUrls: async (hits: Rec[]) =>
    hits.map((hit) => ({ ...hit, avatar_url: hit.avatar ? `url-${hit.avatar}` : '' })),
};
const contacts = {
  // Only user 1 has departments. The list echoes the corp_user it was called with, which shows
  // that just uid and cid are handed on.
  GoGetUserDeptList: async ({ corp_user }: { corp_user: Rec }) =>
    corp_user.uid === '1'
      ? { res: { err_code: '0' }, dept_list: [corp_user] }
      : { res: { err_code: '-3' } },
};

const searchWith = (io: object) => new Search({ socket: { [SELF]: io } as never });
const search = searchWith({ user, contacts });

beforeEach(() => {
  Object.assign(geData, { cid: own, addrConf: { web_client: ['http://x'] } });
  // `answer` is read when the request is made, so a test can change it between calls; `sent` keeps
  // the last body only.
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent = new URLSearchParams(body);
    return Response.json(answer);
  });
  // The mock outlives a test, and the one on conversations counts its calls.
  GoGetUserAvatarUrls.mockClear();
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const found = (...hits: Rec[]) => ({ err_code: '0', datas: { hits } });
const hits = ({ datas }: Rec) => (datas as { hits: Rec[] }).hits;
const body = (u: Rec) => JSON.stringify({ u });

it('tells groups and people of other clouds', async () => {
  // Both groups arrive with type '105'; the foreign one must leave with '101'.
  answer = found({ gid: own, type: '105', avatar: 'a' }, { gid: foreign, type: '105' });
  expect(hits(await search.GoSearchGroup({ keyword: 'x' }))).toEqual([
    { gid: own, type: '105', avatar: 'a', avatar_url: 'url-a', is_ex_contactor: '1' },
    { gid: foreign, type: '101', avatar_url: '', is_ex_contactor: '0' },
  ]);
  answer = found({ cid: foreign, avatar: 'a' });
  expect(hits(await search.GoSearchContacts({ keyword: 'x', dontReqAvatarUrl: true }))).toEqual([
    { cid: foreign, avatar: 'a', is_ex_contactor: '0' },
  ]);
  expect([sent.get('keyword'), sent.has('dontReqAvatarUrl')]).toEqual(['x', false]);
});

it('adds departments where they are known, and does without its neighbours', async () => {
  answer = found({ uid: '1', cid: own }, { uid: '2', cid: own });
  const members = hits(await search.GoSearchGroupUser({ gid: '5', dontReqAvatarUrl: 1 }));
  const known = { cid: own, is_ex_contactor: '1' };
  expect(members).toEqual([
    { uid: '1', ...known, dept_list: [{ uid: '1', cid: own }] },
    { uid: '2', ...known },
  ]);
  // Without the `user` and `contacts` sockets the search still succeeds and marks the clouds.
  const alone = await searchWith({}).GoSearchGroupUser({ gid: '5' });
  expect(alone).toMatchObject({ res: { err_code: '0' }, datas: { hits: [known, known] } });
});

it('shows the sender of a message in a group', async () => {
  // The sender's picture replaces the group's. A body without one, or with one that can't become
  // text, gives no picture rather than the group's; a message without a body keeps what it had.
  answer = found(
    { avatar: 'group', msg_body: body({ a: 'sender' }) },
    { avatar: 'group', msg_body: body({}) },
    { avatar: 'group', msg_body: body({ a: { toString: 1 } }) },
    { avatar: 'group' },
  );
  const urls = hits(await search.GoSearchGroupMsg({ gid: '5' })).map((hit) => hit.avatar_url);
  expect(urls).toEqual(['url-sender', '', '', 'url-group']);

  const part = () => ({ hits: [{ avatar: 'p', msg_body: body({ a: 'sender' }) }] });
  const conversation = () => ({ hits: [{ avatar: 'c', part: part() }] });
  answer = { err_code: '0', datas: { group: conversation(), single: conversation() } };
  const url = (avatar: string) => expect.objectContaining({ avatar_url: `url-${avatar}` });
  expect(await search.GoSearchGroupAndSingleMsg({ keyword: 'x' })).toMatchObject({
    datas: {
      group: { hits: [{ avatar_url: 'url-c', part: { hits: [url('sender')] } }] },
      single: { hits: [{ avatar_url: 'url-c', part: { hits: [url('p')] } }] },
    },
  });
});

it('asks once for the pictures of conversations and their messages', async () => {
  // Picture b occurs twice but is asked for once, and the message without a picture gets no
  // avatar_url.
  answer = found({ avatar: 'a', part: { hits: [{ avatar: 'b' }, {}] } }, { avatar: 'b' });
  const [first, second] = hits(await search.GoSearchMsgAggs({ keyword: 'x' }));
  expect([first, second]).toEqual([
    {
      avatar: 'a',
      avatar_url: 'url-a',
      part: { hits: [{ avatar: 'b', avatar_url: 'url-b' }, {}] },
    },
    { avatar: 'b', avatar_url: 'url-b' },
  ]);
  expect(GoGetUserAvatarUrls.mock.calls).toEqual([[{ fids: ['a', 'b'] }]]);
});

it('keeps what the server said of a failure, with a message for the user beside it', async () => {
  answer = { err_code: '7', err_msg: 'busy' };
  expect(await search.GoSearchContacts()).toEqual({
    ...answer,
    res: { err_code: '7', err_msg: '搜索失败' },
  });
  // This call isn't wrapped by the decorator tool, and its answer comes back without a `res`.
  expect(await search.GoCommonGroup({ member_uid: '1' })).toEqual(answer);
});
