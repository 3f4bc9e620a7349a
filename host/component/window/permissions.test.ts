/*
 * Catches the two handlers that `bindPermissions` gives the default session and calls them
 * directly, as Electron would. Before each test they are bound afresh, to a main object whose
 * bridge names one app host, and the message box is replaced by a mock that refuses unless a test
 * says otherwise. Requests go through `use`, which turns the handler's callback into a promise;
 * checks are called straight away, as they answer at once.
 */
import { dialog, type Session, session } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeMain, fakePage } from '../../fakes';
import { bindPermissions } from './permissions';

type RequestHandler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>;
type CheckHandler = NonNullable<Parameters<Session['setPermissionCheckHandler']>[0]>;

const CLIENT = 'file:///out/dist/index.html';
const APP = 'https://app.example/page';
const STRANGER = 'https://evil.example/page';

let request: RequestHandler;
let check: CheckHandler;
const ask = vi.spyOn(dialog, 'showMessageBox');

beforeEach(() => {
  // Answers are button indexes: 0 allows, 1 refuses.
  ask.mockReset().mockResolvedValue({ response: 1, checkboxChecked: false });
  const { defaultSession } = session;
  vi.spyOn(defaultSession, 'setPermissionRequestHandler').mockImplementation((handler) => {
    if (handler) request = handler;
  });
  vi.spyOn(defaultSession, 'setPermissionCheckHandler').mockImplementation((handler) => {
    if (handler) check = handler;
  });
  const bridge = { getWebFedConf: () => '', getAppHosts: () => new Set(['app.example']) };
  bindPermissions(fakeMain({ bridge }));
});

type Asked = { permission?: Parameters<RequestHandler>[1]; type?: string; frame?: string };

/**
 * The type matters for strangers: only a page of type `window` may lead to a question.
 */
const open = (url: string, type = 'window') =>
  Object.assign(fakePage(url), { getType: () => type });

/** What a page is answered that wants to use something. */
function use(page: ReturnType<typeof open>, { permission = 'media', frame }: Asked = {}) {
  // With `frame` given, the asking address differs from the page's own, and the handler looks at
  // both. No `mediaTypes` are given, so a wish for media is worded as camera and microphone
  // together.
  const details = { isMainFrame: !frame, requestingUrl: frame ?? page.url };
  return new Promise<boolean>((resolve) => void request(page, permission, resolve, details));
}

test.each<[string, string, Asked, boolean]>([
  ['the client', CLIENT, {}, true],
  ['an app in a view of the client', APP, { type: 'webview' }, true],
  ['an app in a window of its own', APP, { permission: 'geolocation' }, true],
  ['a stranger in a view of the client', STRANGER, { type: 'webview' }, false],
  ['a stranger’s frame in the client', CLIENT, { frame: STRANGER }, false],
  ['a stranger that wants the whole screen', STRANGER, { permission: 'fullscreen' }, true],
  ['a stranger that wants a device of no name', STRANGER, { permission: 'midiSysex' }, false],
])('%s is answered without a question', async (_who, url, asked, isGranted) => {
  expect(await use(open(url, asked.type), asked)).toBe(isGranted);
  expect(ask).not.toHaveBeenCalled();
});

test('a stranger’s window asks the user, once for each thing', async () => {
  // Holds for the first box only; the clipboard question after it gets the refusal set in
  // `beforeEach`.
  ask.mockResolvedValueOnce({ response: 0, checkboxChecked: false });
  const page = open(STRANGER);
  // The second request comes while the first is still open and shares its promise, so one box
  // answers both. They must use the same `page` object, since answers are kept by page.
  expect(await Promise.all([use(page), use(page)])).toEqual([true, true]);
  expect(await use(page, { permission: 'clipboard-read' })).toBe(false);
  expect(ask.mock.calls.map(([options]) => Reflect.get(options, 'message'))).toEqual([
    '“evil.example”想要使用摄像头和麦克风',
    '“evil.example”想要读取剪贴板',
  ]);
});

test('what a page has without asking depends on where it is, and on what holds it', () => {
  // Without an embedding origin the handler checks `origin` twice. With APP inside STRANGER it
  // checks both, and the second fails.
  const has = (origin: string, embeddingOrigin?: string) =>
    check(null, 'clipboard-read', origin, { isMainFrame: !embeddingOrigin, embeddingOrigin });
  expect([has(CLIENT), has(APP), has(STRANGER), has(APP, STRANGER)]).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
