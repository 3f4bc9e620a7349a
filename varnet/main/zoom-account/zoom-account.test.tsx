// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { act } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { event } from '../event/bus';
import { ZoomAccountModal } from '.';

/**
 * vi.mock moves above the imports, so the object that its factory refers to is made by vi.hoisted,
 * to exist by then.
 */
const host = vi.hoisted(() => ({ isArm: vi.fn(), openWindowsZoom: vi.fn() }));
vi.mock('../desktop', () => ({
  inDesktop: (ask: (found: typeof host) => unknown) => ask(host),
}));

const getZoomAuthByAppId = vi.fn();

/**
 * isArm has its answer before anything is rendered, so the value is there whenever the modal asks.
 * The modal must be mounted before the event is emitted, or nobody would hear it.
 */
async function open(isArm: boolean): Promise<void> {
  host.isArm.mockResolvedValue(isArm);
  render(<ZoomAccountModal />);
  await act(async () => event.emit('setZoomModalVisible', true));
}
/**
 * The async act lets answered promises settle and their state be rendered before the next
 * expectation looks at the page.
 */
const press = (name: string) =>
  act(async () => fireEvent.click(screen.getByRole('button', { name })));

beforeEach(() => {
  vi.clearAllMocks();
  fakePage({ action: { mainInfo: { getZoomAuthByAppId } } });
  window.__zxZoomAppId = '2009';
});
afterEach(() => {
  cleanup();
  clearPage();
  delete window.__zxZoomAppId;
});

test('an account that the server refuses is told with its reason, once', async () => {
  getZoomAuthByAppId.mockResolvedValue({ datas: { errmsg: 'no licence' } });
  await open(false);
  await press('登录');
  // Three places tell of the failure, and the reason stands in the first alone.
  expect(screen.getAllByText(/获取失败/).map(({ textContent }) => textContent)).toEqual([
    '获取失败(no licence)',
    '获取失败',
    '获取失败',
  ]);
  await press('去登录');
  // Without a token the client is started with undefined, and the dialog stays.
  expect(host.openWindowsZoom).toHaveBeenCalledExactlyOnceWith(undefined);
  expect(screen.getByRole('dialog')).toBeDefined();
});

test('machines that need another client start none, and lead back to where the user was', async () => {
  getZoomAuthByAppId.mockResolvedValue({ datas: { datas: { email: 'li@x', token: '密码12' } } });
  await open(true);
  await press('登录');
  // The four characters of the token appear as four asterisks.
  expect(screen.getByText('****')).toBeDefined();
  await press('去登录');
  await press('返回');
  expect(screen.getByText('li@x')).toBeDefined();
  await press('返回');
  await press('加入会议');
  expect(screen.getByText(/专用zoom客户端/)).toBeDefined();
  expect(host.openWindowsZoom).not.toHaveBeenCalled();
});
