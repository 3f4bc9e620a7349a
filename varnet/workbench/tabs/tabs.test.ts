// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { APPS, useTabs } from './tabs';

const getSsoParams = vi.fn(
  async (): Promise<Record<string, string>> => ({ encrypt: 'x', secureDomain: 'a.example' }),
);
const opened = vi.fn();

beforeEach(() => {
  vi.stubGlobal('open', opened);
  fakePage({ action: { mainInfo: { getSsoParams } } });
});
afterEach(() => {
  clearPage();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

const app = (app_id: string, url = `https://a.example/${app_id}#/b`) => ({
  app_id,
  url,
  name: app_id,
  logo_url: '',
});

function start() {
  const { result } = renderHook(useTabs);
  const shown = () => [result.current.current, ...result.current.tabs.map(({ app_id }) => app_id)];
  const open = (...apps: ReturnType<typeof app>[]) =>
    act(async () => {
      for (const one of apps) await result.current.openInTab(one);
    });
  const close = (key: string) => act(() => result.current.close(key));
  return { result, shown, open, close };
}

test('an app has one tab, with the user’s sign-on in its address', async () => {
  const { result, shown, open } = start();
  await open(app('1'), app('2'), app('1'));
  expect(shown()).toEqual(['1', '1', '2']);
  expect(result.current.tabs[0]?.signedUrl).toBe(
    'https://a.example/1?encrypt=x&secureDomain=a.example&appid=1#/b',
  );
  getSsoParams.mockResolvedValueOnce({ errMsg: 'no' });
  await open(app('3'));
  expect(shown()).toEqual(['1', '1', '2']);
});

test('an app begins anew in its tab, signed on again and with what it has left for itself', async () => {
  const { result, shown, open } = start();
  await open(app('1'), app('2'));
  const restart = async (params: object) => {
    const [tab] = result.current.tabs;
    if (tab) await act(() => result.current.restart(tab, { ...params }));
    return result.current.tabs[0]?.signedUrl;
  };
  getSsoParams.mockResolvedValueOnce({ encrypt: 'y' });
  expect(await restart({ a: 1 })).toBe('https://a.example/1?encrypt=y&appid=1&a=1#/b');
  getSsoParams.mockResolvedValueOnce({ encrypt: 'z' });
  expect(await restart({})).toBe('https://a.example/1?encrypt=z&appid=1#/b');
  expect(shown()).toEqual(['2', '1', '2']);
});

test('the tab left of the one that closes comes next, and the apps at last', async () => {
  const { shown, open, close } = start();
  await open(app('1'), app('2'), app('3'));
  close('1');
  expect(shown()).toEqual(['3', '2', '3']);
  close('3');
  expect(shown()).toEqual(['2', '2']);
  close('2');
  expect(shown()).toEqual([APPS]);
});

test('an app whose address asks for a window of its own has no tab', async () => {
  const { result, shown, open } = start();
  await open(app('1', 'https://a.example/?target=new&open_window=local'));
  expect([shown(), opened.mock.calls.length]).toEqual([[APPS], 1]);
  await open(app('2', 'https://a.example/?target=new'));
  expect(shown()).toEqual(['2', '2']);
  const [tab] = result.current.tabs;
  if (tab) await result.current.openInBroswer({ ...tab, cannotOpenInBroswer: true });
  expect(opened).toHaveBeenCalledTimes(1);
});
