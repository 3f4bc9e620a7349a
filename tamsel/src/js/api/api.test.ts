import { afterEach, beforeEach, expect, it, test, vi } from 'vitest';
import type { Fields } from './endpoints';

type Library = typeof import('../entry/util').default;

let tamsel: Library;
let sent: { address: string; method?: string; body?: BodyInit | null; headers: Headers }[];
let answer: () => Response | Promise<Response>;

const SITES: Record<string, () => Promise<{ default: unknown }>> = {
  __audit: () => import('../entry/audit'),
  __extra: () => import('../entry/extra'),
  __fileServer: () => import('../entry/fileServer'),
  __log: () => import('../entry/log'),
  __manage: () => import('../entry/manage'),
  __openPlatform: () => import('../entry/openPlatform'),
};
const addresses: Record<string, string> = {};

beforeEach(async () => {
  sent = [];
  answer = () => Response.json({ err_code: '0' });
  vi.stubGlobal('System', {
    config: ({ modules }: { modules: object }) => Object.assign(addresses, modules),
    import: async (name: string) => (await SITES[name]?.())?.default ?? Promise.reject(name),
  });
  vi.stubGlobal('location', { protocol: 'https:', hostname: 'admin.example', port: '8443' });
  vi.stubGlobal('fetch', async (address: string, { method, body, headers }: RequestInit) => {
    sent.push({ address, method, body, headers: new Headers(headers) });
    return answer();
  });
  vi.stubGlobal('debugToolOpen', undefined);
  vi.resetModules();
  tamsel = (await import('../entry/util')).default;
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const tables = {
  web_client: [{ address: 'https://client' }],
  web_go: [{ address: 'https://go' }],
  web_open: [{ address: 'https://open' }],
};

/** What the only request said, without the id that each has. */
function said(): Fields {
  expect(sent).toHaveLength(1);
  const { body, address } = sent[0] ?? {};
  const fields = body instanceof FormData ? Object.fromEntries(body) : body;
  const all: Fields =
    typeof fields === 'string' && fields.startsWith('{')
      ? JSON.parse(fields)
      : (fields ?? Object.fromEntries(new URL(String(address)).searchParams));
  const { trans_id, ...rest } = all;
  expect(trans_id).toMatch(/^[0-9A-F]{32}$/);
  return rest;
}

test.each<[key: string, data: Fields, address: string, type: string | null, fields: Fields]>([
  [
    'audit.tree.getDept',
    { n: 5, ok: false, x: null, $_ids: [1, 2], late: () => 7, broken: () => JSON.parse('{') },
    'POST https://client/audit/struct/dept',
    'application/json;charset=utf-8',
    { n: '5', ok: 'false', ids: '["1","2"]', late: '7', broken: '' },
  ],
  [
    'openPlatform.sso.getAppUrl',
    { app: { id: 'a b' } },
    'GET https://open/v1/sso/sign_in',
    null,
    { 'app[id]': 'a b' },
  ],
  ['extra.file.get', { fid: '1' }, 'POST https://go/file/preview', expect.anything(), { fid: '1' }],
  [
    'fileServer.file.upload',
    { a: { file: new File(['x'], 'x.txt') } },
    'POST https://client/file/upload',
    null,
    { 'a[file]': expect.any(File) },
  ],
  [
    'log.data.up',
    { action: { name: 'open_app' } },
    'POST https://client/log/report',
    expect.anything(),
    {
      client_dev: '5',
      client_ver: '1.0',
      client_umid: '',
      action: { name: 'open_app' },
      timestamp: expect.stringMatching(/^\d{13}$/),
    },
  ],
])('%s is sent as its table says', async (key, data, address, type, fields) => {
  tamsel.setAddrTypeUrl(tables);
  tamsel.setConfig({ headers: { 'content-type': 'text/odd' } }, 'audit');
  expect(await tamsel.ajax(key, data)).toEqual({ err_code: '0' });
  expect(said()).toEqual(fields);
  const [request] = sent;
  expect(`${request?.method} ${request?.address.split('?')[0]}`).toBe(address);
  expect(request?.headers.get('content-type')).toEqual(type);
  const [site] = key.split('.');
  expect(addresses[`__${site}`]).toBe(`tamsel-host:${site}.js`);
});

test('settings of a key count more than those of its group, its site and all', async () => {
  tamsel.setConfig({ isBodyJson: false, timeout: 5000 });
  tamsel.setConfig({ timeout: 7000 }, 'audit.tree');
  tamsel.setData({ a: '1', b: '1', c: '1', d: '1' });
  tamsel.setData({ b: '2', c: '2', d: '2' }, 'audit');
  tamsel.setData({ c: '3', d: '3' }, 'audit.tree.getUser');
  const config = await tamsel.getConfig('audit.tree.getUser', { d: '4' });
  expect(config).toMatchObject({ timeout: 7000, isBodyJson: false, apiName: 'audit.tree.getUser' });
  expect(config.data).toMatchObject({ a: '1', b: '2', c: '3', d: '4' });
  // What the table itself says holds over all settings.
  tamsel.setConfig({ timeout: 9 }, 'extra.file.get');
  expect(await tamsel.getConfig('extra.file.get')).toMatchObject({ timeout: false });

  await tamsel.ajax('audit.list.getUser', { a: ['x y'] });
  expect(sent[0]?.body).toMatch(/^trans_id=\w+&a%5B%5D=x\+y&b=2&c=2&d=2$/);
});

test('the closest address holds; without any, the services beside the page', async () => {
  const host = async () => (await tamsel.getConfig('audit.tree.getUser')).host;
  expect(await host()).toBe('https://admin.example:82');
  tamsel.setUrl('//all');
  expect(await host()).toBe('//all');
  tamsel.setUrl('//site', 'audit');
  expect(await host()).toBe('//site');
  tamsel.setAddrTypeUrl(tables);
  expect(await host()).toBe('https://client');
  tamsel.setUrl('//key', 'audit.tree.getUser');
  expect(await host()).toBe('//key');

  expect(() => tamsel.setAddrTypeUrl({ ...tables, web_go: [] })).toThrow('web_go');
  expect(tamsel.preprocessUrl('<web_client>/a<web_x>')).toBe('https://client/a<web_x>');
});

it.each(['nowhere.a.b', 'audit.tree.getdept', 'audit.tree.toString', 'manage', ''])(
  'asks nobody for %j, and calls nobody back',
  async (key) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const heard = vi.fn();
    tamsel.setFetchCb(heard);
    tamsel.monitor.on('GlobalMonitor', heard, heard, heard);
    expect(await tamsel.ajax(key, heard, heard, heard)).toEqual({
      err_code: '-7',
      err_msg: '获取请求模块失败',
      err_source: 'web',
    });
    expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(key));
    expect(heard).not.toHaveBeenCalled();
    expect(sent).toEqual([]);
  },
);

test.each<[what: string, () => Response | Promise<Response>, result: unknown]>([
  ['a page that is gone', () => new Response('', { status: 404 }), { err_code: 404 }],
  ['a broken server', () => new Response('', { status: 500 }), { err_code: '500' }],
  ['an answer that the page may not see', () => Response.error(), { err_code: '-3' }],
  ['no server', () => Promise.reject(new Error('refused')), { err_code: '-3' }],
  ['an answer of no type', () => new Response(new Uint8Array(1)), { err_code: '-3' }],
  ['a server that sleeps', () => new Promise(() => {}), { err_code: '-5' }],
  [
    'a record as plain text',
    () => new Response('{"a":1}', { headers: { 'content-type': 'text/plain' } }),
    { a: 1 },
  ],
])('%s is a result like any other', async (_, response, result) => {
  answer = response;
  tamsel.setConfig({ timeout: 50 });
  const [success, fail, complete, hook] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  tamsel.setFetchCb(hook);
  const found = await tamsel.ajax('audit.tree.getDept', success, fail, complete);
  expect(found).toMatchObject(Object(result));
  const description = expect.objectContaining({ apiName: 'audit.tree.getDept' });
  for (const heard of [success, complete]) {
    expect(heard).toHaveBeenCalledExactlyOnceWith(found, description);
  }
  expect(hook).toHaveBeenCalledExactlyOnceWith(found);
  expect(fail).not.toHaveBeenCalled();
});

test('an answer that can’t be read fails, and who listened when it was asked for hears it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { monitor } = tamsel;
  answer = () => new Response('{', { headers: { 'content-type': 'application/json' } });
  const heard: string[] = [];
  const hear = (name: string) => () => heard.push(name);
  const broken = () => {
    throw new Error('a mistake of the page');
  };
  monitor.on('audit.tree.getDept', hear('success'), broken, hear('complete'));
  const all = monitor.on('GlobalMonitor', undefined, hear('all'));
  monitor.on('audit.tree', hear('group'), hear('group'), hear('group'));
  const asked = tamsel.ajax('audit.tree.getDept', {}, undefined, hear('own'));
  monitor.on('GlobalMonitor', undefined, hear('late'));
  expect(monitor.off(String(all))).toBe(true);
  await expect(asked).rejects.toThrow('JSON');
  expect(heard).toEqual(['own', 'all', 'complete']);
});

test('a one-time listener hears one of two requests that were on their way together', async () => {
  const heard = vi.fn();
  tamsel.monitor.once(heard);
  await Promise.all([tamsel.ajax('audit.tree.getDept'), tamsel.ajax('audit.tree.getUser')]);
  expect(heard).toHaveBeenCalledExactlyOnceWith({ err_code: '0' });
});

test('the log that a tool gets later tells of every step, and no secret', async () => {
  answer = () =>
    Response.json({ err_code: '0', access_token: 'S3', url: 'https://x/?a=1&sso_token=S4#top' });
  tamsel.setData({ access_token: 'S1' });
  tamsel.setConfig({ headers: { Authorization: 'S5' }, isBodyJson: false });
  const secrets = { newPwd: 'S2', $_user: { passWord: 'S6' }, name: 'Emma' };
  await tamsel.ajax('manage.user.pwd', secrets);
  await tamsel.ajax('manage.secret.get', secrets);
  expect(sent[0]?.body).toContain('access_token=S1');
  const tool = vi.fn();
  vi.stubGlobal('debugTool', tool);
  Reflect.get(globalThis, 'debugToolOpen')();
  await vi.waitFor(() => expect(tool).toHaveBeenCalledTimes(4));
  expect(tool.mock.calls.map(([key, [step], tag]) => `${key} ${step} ${tag}`)).toEqual([
    'log 请求 fetch请求',
    'log 回调 fetch请求',
    'log 请求 fetch请求',
    'log 回调 fetch请求',
  ]);
  const told = JSON.stringify(tool.mock.calls);
  expect(told).toContain('Emma');
  expect(told).toContain('#top');
  expect(told).not.toMatch(/S\d/);
});
