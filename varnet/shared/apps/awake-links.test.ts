// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import {
  getBindNavKeyByAwakeUrl,
  isWebViewActUrl,
  zxUrlRE,
  zxurl2fun,
  zxurlOpen,
} from './awake-links';

const started = vi.fn();

beforeEach(() => {
  started.mockClear();
  const names = ['toConversation', 'openH5App', 'navToChat', 'navToVantryNS', 'navToVantry'];
  // Each action reports its own name with the data it gets, so a test sees which one was started
  // and with what.
  window._wvq_navtiveBridgeActions = Object.fromEntries(
    names.map((name) => [name, (data: unknown) => started(name, data)]),
  );
});

test.each([
  ['zelvox://vantry_with_ns?tabappid=7', 'navToVantryNS', { tabappid: '7' }],
  ['zelvox://vantry', 'navToVantry', {}],
  ['pellin://dormix', 'openH5App', { appId: 'dormix' }],
  ['https://a.example/fed/web-meeting/?roomid=5', 'openH5App', { appId: 'dormix', roomid: '5' }],
  ['https://meet.pellin.example/?roomid=5', 'openH5App', { appId: 'dormix', roomid: '5' }],
  ['pellin://h5app/open?appId=9', 'openH5App', { appId: '9' }],
  ['zelvox://message/open_message?id=3', 'toConversation', { id: '3' }],
])('%s starts %s', (link, action, params) => {
  expect(isWebViewActUrl(link)).toBe(true);
  // True means that an action was found and started; the list of calls then shows that it was
  // exactly one.
  expect(zxurl2fun(link)).toBe(true);
  expect(started.mock.calls).toEqual([[action, params]]);
});

test('a link whose action is missing is not taken for a similar one', () => {
  // `navToVantry` is still there, and its link is the beginning of this one. So the test fails if
  // the link is matched by its beginning only.
  delete window._wvq_navtiveBridgeActions?.navToVantryNS;
  expect(zxurl2fun('zelvox://vantry_with_ns?a=1')).toBe(false);
  expect(started).not.toHaveBeenCalled();
});

test('what the page has no action for goes to the window with the tab that it belongs to', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  // The setup has no action for `umapp`. The tab "12" goes into the address as `tabappid`, before
  // the link's own parameters.
  zxurlOpen('zelvox://umapp?appId=3', '12');
  expect(open).toHaveBeenCalledWith('zelvox://umapp?tabappid=12&appId=3');
});

test('only bare links stand for a navigation item, and only known hosts are supported', () => {
  expect(getBindNavKeyByAwakeUrl('pellin://contracts')).toBe('contact');
  expect(getBindNavKeyByAwakeUrl('pellin://contracts?x=1')).toBeNull();
  // Every plain object inherits a `constructor`, so a simple lookup by name would find something
  // here. Only the table's own entries may count.
  expect(getBindNavKeyByAwakeUrl('pellin://constructor')).toBeNull();
  expect(getBindNavKeyByAwakeUrl(undefined)).toBeNull();
  expect(zxUrlRE.test('pellin://chatty')).toBe(false);
});
