// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AppBridge, Group } from '../types';

/**
 * With isDesktop true, links and cropping take the client's branches. The crop has a default
 * answer, which clearAllMocks leaves in place: it forgets calls, not this implementation.
 */
const host = vi.hoisted(() => ({
  isDesktop: true,
  openUrl: vi.fn(),
  openBrowserWindow: vi.fn(),
  cropMainPage2DataURL: vi.fn(async (_area: object): Promise<object> => ({ data: 'data:,' })),
}));
vi.mock('../../../shared/host/zx-funs', () => ({ default: host }));
const { clearPage, fakePage } = await import('../../../shared/page/page.fake');
const { biz } = await import('./index');

const openH5AppById = vi.fn();
const io = {
  contacts: { GoGetDeptInfo: vi.fn() },
  workbench: { GoGetAppListV2: vi.fn() },
  user: { GoGetUserInfo: vi.fn() },
};

let page: ReturnType<typeof fakePage>;
let api: Record<string, Group>;

// Page and api are built anew for each test, so listeners and handlers of one test don't reach the
// next.
beforeEach(() => {
  vi.clearAllMocks();
  page = fakePage({
    login: { uid: '9', imgUrlPrefix: 'https://files/get?fid=' },
    aliases: { 1: { alias: 'Li', description: 'a friend' } },
    action: { mainInfo: { openH5AppById } },
    io: io as never,
  });
  const element = document.createElement('div');
  // jsdom lays nothing out and would report zeros. An offset of 300 and 40 makes it visible
  // whether the app's position is added to a cropped area.
  vi.spyOn(element, 'getBoundingClientRect').mockReturnValue({ left: 300, top: 40 } as DOMRect);
  // The listed origin equals the default origin of call below, so calls count as the app's own
  // unless a test names another site. There is no bringUp here.
  const app: AppBridge = {
    id: '7',
    visibleState: 'visible',
    listedOrigin: 'https://app.example',
    element,
    event() {},
    handler: () => undefined,
  };
  api = biz(app);
});
afterEach(() => {
  clearPage();
  localStorage.clear();
});

/**
 * Splits 'user.getInfo' into group and name and calls the handler as the page at origin would. An
 * unknown key gives undefined instead of throwing.
 */
const call = (key: string, data?: unknown, origin = 'https://app.example') => {
  const [group = '', name = ''] = key.split('.');
  return api[group]?.[name]?.(data, { location: { origin, href: `${origin}/a` } });
};

test('a conversation is named by either of two names, and so is a message in it', () => {
  const heard = vi.fn();
  page.bus.on('createSessionIm', heard);
  // chatId wins over id where both are given, so the session is '2'. The absent account and
  // invite_uid are sent as undefined, which this matcher treats like missing fields.
  call('chat.toConversation', { id: 1, chatId: '2', type: '1', message_id: '5' });
  expect(heard).toHaveBeenCalledWith({ sessionId: '2', type: '1', serverId: '5' });
});

test('without their server users are told by their ids, with the user’s own names for them', async () => {
  // Any answer that isn't a success leads to records made from the ids alone: the name is the id,
  // and the other fields are empty texts.
  io.user.GoGetUserInfo.mockResolvedValueOnce({ err_code: '-3' });
  expect(await call('user.getInfo', { ids: ['1'] })).toEqual([
    {
      emplId: '1',
      name: '1',
      account: '',
      avatar: '',
      avatarId: '',
      enname: '',
      email: '',
      tel: '',
      mobile: '',
      gender: '',
      sign: '',
      dept: '',
      alias: 'Li',
      description: 'a friend',
    },
  ]);
  // An empty list is answered before the server is asked, so the count of calls stays at one.
  expect(await call('user.getInfo', { ids: [] })).toEqual([]);
  expect(io.user.GoGetUserInfo).toHaveBeenCalledTimes(1);
});

test('a department counts those who haven’t left', async () => {
  // The numbers come as text and are subtracted as numbers: 9 - 2 = 7.
  const depts = [{ dept_name: 'A', dept_id: '3', dept_mem_num: '9', fdept_disabled_num: '2' }];
  io.contacts.GoGetDeptInfo.mockResolvedValueOnce({ err_code: '0', depts });
  expect(await call('contact.getDepartmentInfo', { departmentIds: ['3'] })).toEqual({
    departments: [{ name: 'A', departmentId: '3', userCount: 7 }],
  });
  // A failed answer is passed on with the server's own fields, so only _code is compared.
  io.contacts.GoGetDeptInfo.mockResolvedValueOnce({ err_code: '5' });
  expect(await call('contact.getDepartmentInfo', { departmentIds: ['3'] })).toMatchObject({
    _code: -1,
  });
});

// All rows but the last lack something their handler requires, such as a list of ids or the
// params, and get its error answer. The last shows that each picture id becomes a record of its
// own.
test.each([
  ['contact.getDepartmentInfo', { departmentIds: '3' }, { _code: '1' }],
  ['chat.shareLink', { title: 'a' }, { errCode: -1, errMsg: '要分享的链接 title、url 不能为空！' }],
  ['util.openH5App', { appId: '8' }, { _code: '1' }],
  ['util.openNative', { name: 'userProfile' }, { _code: '1' }],
  ['util.openLinkCardUrl', {}, { _code: '1', errmsg: '参数错误，缺少要打开的 url。' }],
  ['util.getBlockActionSourceDetail', {}, { _code: '-1' }],
  ['util.getImageUrlByFid', { fids: ['a'] }, [{ a: 'https://files/get?fid=a' }]],
])('%s with %j answers %j', async (key, data, answer) => {
  expect(await call(key, data)).toEqual(answer);
  expect(openH5AppById).not.toHaveBeenCalled();
});

test('a link opens outside the client, or in a window of it', () => {
  call('util.openLink', { url: 'app.example' });
  expect(host.openUrl).toHaveBeenCalledWith('http://app.example');
  call('util.openLink', { url: 'https://app.example', target: 'new' });
  expect(host.openBrowserWindow).toHaveBeenCalledWith({ url: 'https://app.example' });
});

test('an app has pictures shown that its page could show itself', () => {
  const openPictures = vi.fn();
  Reflect.set(window, 'varnet-im', { services: { openPictures } });
  const share = 'evil.example/share/a.png';
  const images = ['b.png', 'data:,', `//${share}`, `file://${share}`, `file:////${share}`];
  call('util.imagePreview', { images, current: 'data:,' });
  const shown = ['https://app.example/b.png', 'data:,', `https://${share}`, '', ''];
  expect(openPictures).toHaveBeenCalledWith({
    imgs: shown.map((originUrl, fid) => ({ fid, originUrl })),
    defFid: 1,
  });
  Reflect.deleteProperty(window, 'varnet-im');
});

test('apps keep values for this user, as long as there is room for the client’s own', async () => {
  expect(await call('util.getItem', { key: 'a' })).toBeNull();
  await call('util.setItem', { key: 'a', value: { b: 1 } });
  expect(await call('util.getItem', { key: 'a' })).toEqual({ b: 1 });
  // One value may take 100,000 characters, so 200,000 are refused. The name still holds the
  // earlier value, which must be removed before the storage is empty.
  const long = { key: 'a', value: 'b'.repeat(200_000) };
  expect(await call('util.setItem', long)).toMatchObject({ _code: '1' });
  await call('util.removeItem', { key: 'a' });
  expect(localStorage).toHaveLength(0);
});

test('a stranger’s page keeps values of its own, and takes no room from the apps', async () => {
  await call('util.setItem', { key: 'a', value: 'ours' });
  const sites = ['https://evil.example', 'https://other.example'];
  for (const site of sites) {
    expect(await call('util.getItem', { key: 'a' }, site)).toBeNull();
    // Twenty values of 90,000 characters make 1.8 million for each site, more than the 1,000,000
    // that all strangers' pages share. Later ones are refused, without harm to those already kept.
    for (let key = 0; key < 20; key += 1) {
      await call('util.setItem', { key, value: site.padEnd(90_000) }, site);
    }
  }
  expect(await call('util.getItem', { key: '0' }, sites[0])).toContain(sites[0]);
  // The apps' names begin with '9-' and the strangers' with '9@', so the full room of the latter
  // isn't counted here.
  expect(await call('util.setItem', { key: 'b', value: 'c'.repeat(90_000) })).toBeUndefined();
  expect(await call('util.getItem', { key: 'a' })).toBe('ours');
});

test('only a page of our own servers gets a picture, and of its own area', async () => {
  // y is given as text on purpose: numbers written as text are accepted, whereas 'left' below is
  // not a number.
  const area = { x: 1, y: '2', width: 30, height: 40 };
  expect(await call('util.cropImgDataURLByRect', area)).toEqual({
    _code: '400',
    errmsg: 'H5APP 缺少 biz.util.cropImgDataURLByRect 权限（应用URL：https://app.example/a）',
  });
  const crop = (data: object) => call('util.cropImgDataURLByRect', data, location.origin);
  expect(await crop({ ...area, x: 'left' })).toEqual({ _code: '1', errmsg: '参数错误' });
  expect(await crop(area)).toEqual({ _code: '0', data: 'data:,' });
  // The area moves from the app's corner to the window's: 1 + 300 = 301 and 2 + 40 = 42. Width and
  // height stay.
  expect(host.cropMainPage2DataURL).toHaveBeenCalledWith({ x: 301, y: 42, width: 30, height: 40 });
});
