/*
 * Checks how message bodies are made and read back: `encode` turns a text or items into the short
 * wire form, and `decode` adds long names beside the short ones. The tests at the end cover
 * pushes, whose JSON payload is parsed as well. `encode` takes the user from the shared `geData`,
 * so that is filled before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { geData } from '../main/ge-data';
import { decode, encode, msgParse, noticeFnData } from '.';

beforeEach(() => {
  Object.assign(geData, { uid: '11', cid: '22', user_info: { name: 'Wang', avatar: 'f1' } });
});

/**
 * `encode` lists every field of a known kind, with undefined for those the item lacks. The round
 * trip through JSON drops these, so the tests see what is really sent.
 */
const sent = (...parameters: Parameters<typeof encode>) =>
  JSON.parse(JSON.stringify(encode(...parameters)));

describe('encode', () => {
  it('makes a whole body of a text', () => {
    // The id in `g` is new for each body, so only its form is checked. The device is 'web_im'
    // because the test environment has no global `zxBridge`.
    expect(sent('hi')).toEqual({
      dt: [{ txt: { v: 'hi', tip: '<LOW_VER>' } }],
      r: { g: expect.stringMatching(/^[0-9A-F]{32}$/), ts: geData.server_time, type: '1' },
      u: { d: 'web_im', ouid: '11', uid: '11', cid: '22', n: 'Wang', a: 'f1' },
    });
  });

  // Fields outside a kind's list, such as `url`, are dropped, while a kind without a list, such as
  // `miniapp`, goes out unchanged. A location may come with short names, and its default tip is
  // undefined, so none is sent. The event 'constructor' must not be found through the prototype:
  // it leaves type and event out.
  it.each([
    [
      { key: 'img', name: 'a.gif', size: 3, ext: 'gif', url: 'blob:1', sticker: '1' },
      {
        img: {
          n: 'a.gif',
          s: 3,
          ext: 'gif',
          hd: true,
          dynamic: true,
          tip: '<LOW_VER>',
          sticker: '1',
        },
      },
    ],
    [
      { key: 'img', ext: 'png', tip: 'picture' },
      { img: { ext: 'png', hd: true, dynamic: false, tip: 'picture' } },
    ],
    [
      { key: 'file', mid: 'f', water_mark: true },
      { file: { mid: 'f', dnl: false, oe: false, tip: '<LOW_VER>', wm: true } },
    ],
    [
      { key: 'location', place: 'Gate', s: 9, w: 200, h: 100 },
      { location: { address: '', h: 100, md5: '', place: 'Gate', s: 9, w: 200 } },
    ],
    [{ key: 'miniapp', name: 'Forms', size: 1 }, { miniapp: { name: 'Forms', size: 1 } }],
    [
      {
        key: 'tips',
        event: 'recallMsg',
        notify: '{}',
        recallTime: '9',
        receiver: [{ name: 'Li', uid: '12', x: 1 }],
      },
      {
        tips: {
          type: '3',
          tip: '<LOW_VER>',
          content: {
            sender: { n: 'Wang', uid: '11' },
            receiver: [{ n: 'Li', uid: '12' }],
            event: 'recallMsg',
            notify: '{}',
            recallTime: '9',
          },
        },
      },
    ],
    [
      { key: 'tips', event: 'constructor' },
      { tips: { tip: '<LOW_VER>', content: { sender: { n: 'Wang', uid: '11' }, receiver: [] } } },
    ],
  ])('sends %j', (item, entry) => {
    expect(sent(item).dt).toEqual([entry]);
  });

  it('takes the type from the caller, else from the first item', () => {
    const items = [{ key: 'txt', val: 'a' }, { key: 'img' }];
    // In turn: the caller's type wins over the items, the first item decides, a kind with a type
    // of its own, an unknown kind falls back to '0', and an edited text gets '1' although the root
    // it takes over says '4'.
    const types = [
      encode(items, { type: '19' }),
      encode(items),
      encode({ key: 'miniapp' }),
      encode({ key: 'novelty' }),
      encode('edited', { r: { g: 'G', ts: '5', type: '4' }, u: { uid: '9' } }),
    ].map(({ r }) => r.type);
    expect(types).toEqual(['19', '1', '18', '0', '1']);
  });

  it('adds mentions when there are any', () => {
    expect(sent('a', { at: [] })).not.toHaveProperty('at');
    expect(sent('a', { at: [{ uid: '0', name: '所有人' }] }).at).toEqual([
      { uid: '0', n: '所有人' },
    ]);
  });
});

describe('decode', () => {
  it('reads what encode wrote', () => {
    const items = [
      { key: 'txt', val: 'see' },
      { key: 'img', name: 'a.png', size: 3 },
    ];
    const text = JSON.stringify(encode(items, { type: '19', at: [{ uid: '12', name: 'Li' }] }));
    // Numbers come back as texts, so size 3 is now '3'. The short `at` stays beside `client_at`,
    // because decoding adds to the body instead of replacing it.
    expect(decode(text)).toMatchObject({
      client_dt: [
        { key: 'txt', val: 'see' },
        { key: 'img', name: 'a.png', size: '3', hd: true },
      ],
      root: { type: '19', ts: String(geData.server_time) },
      user: { device: 'web_im', uid: '11', name: 'Wang', avatar: 'f1' },
      client_at: [{ uid: '12', name: 'Li' }],
      at: [{ uid: '12', n: 'Li' }],
    });
  });

  it('reads bodies by their items when the type disagrees, and keeps long ids', () => {
    // Type 1 stands for a text, but the entry has no `txt`, so its own first key, `img`, decides.
    // The null entry is skipped.
    const text = '{"dt":[null,{"img":{"n":"a"}}],"r":{"type":1},"u":{"uid":7012345678901234567}}';
    expect(decode(text)).toMatchObject({
      client_dt: [{ key: 'img', name: 'a' }],
      root: { type: '1' },
      user: { uid: '7012345678901234567' },
    });
  });

  it('reads a body whose type is none: one that fails would take the whole answer with it', () => {
    // `String()` would throw on this type, since its `toString` is not a function.
    const body = { dt: [{ txt: { v: 'a' } }], r: { type: { toString: 1 } } };
    expect(decode(JSON.stringify(body))).toMatchObject({ client_dt: [{ key: 'txt', val: 'a' }] });
  });

  it('keeps the types inside cards, but no wrong id', () => {
    // Type 12 makes `decode` parse the text a second time and take `dt` from there: 3 stays a
    // number, while the id, which a double can't hold, is still a text. The root keeps the result
    // of the first parse, hence '12'.
    const text = '{"dt":[{"attachment":{"n":3,"id":7012345678901234567}}],"r":{"type":12}}';
    expect(decode(text)).toMatchObject({
      client_dt: [{ key: 'attachment', name: 3, id: '7012345678901234567' }],
      r: { type: '12' },
    });
  });

  it('reads system lines', () => {
    const body = encode({ key: 'tips', event: 'invite', receiver: [{ name: 'Li', uid: '12' }] });
    expect(decode(body)).toMatchObject({
      client_dt: [
        {
          key: 'tips',
          type: '1',
          event: 'invite',
          sender: { name: 'Wang', uid: '11' },
          receiver: [{ name: 'Li', uid: '12' }],
        },
      ],
    });
    // Without any content, sender and receivers still have their usual form, so readers needn't
    // check for them.
    expect(decode({ dt: [{ tips: {} }], r: { type: '11' } })).toMatchObject({
      client_dt: [{ key: 'tips', sender: { name: '', uid: '' }, receiver: [] }],
    });
  });

  it('gives back what is no body', () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    expect(['abc', '', undefined, 5].map(decode)).toEqual(['abc', '', undefined, 5]);
    // An empty record does count as a body: it gets empty parts, but no `client_at`, as it has no
    // `at` list.
    expect(decode({})).toEqual({ client_dt: [], root: {}, user: {} });
  });
});

it('parses the same payload once', () => {
  const push = { push_msg: '{"protocol":13001}' };
  // The spy still calls the real `JSON.parse` and only counts. The first `msgParse` puts the
  // parsed payload into the push itself, so the second finds a record there and has nothing left
  // to parse.
  const parsed = vi.spyOn(JSON, 'parse');
  expect(msgParse(push, 'push_msg')).toBe(push);
  expect(msgParse(push, 'push_msg')).toEqual({ push_msg: { protocol: '13001' } });
  expect(parsed).toHaveBeenCalledOnce();
  parsed.mockRestore();
});

it('hands on a push with its notice parsed', () => {
  const push = { notice: '{"protocol":"1100","content":{"event":11001}}' };
  // Were `fnData` missing, the optional call would give undefined and the comparison would fail.
  expect(noticeFnData({ key: '10024' }).fnData?.(push, {})).toEqual({
    notice: { protocol: '1100', content: { event: '11001' } },
  });
});
