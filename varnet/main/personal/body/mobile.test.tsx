// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { personOf } from '../person';
import { Mobile, needsMobileRow } from './mobile';

const actions = vi.hoisted(() => ({ sendAuditLog: vi.fn(), applyMobileNumber: vi.fn() }));
vi.mock('../../store', () => ({ store: { action: { userInfo: actions } } }));

const NUMBER = '13800000002';
const user = { uid: '2', cid: '5', name: 'Li', oneCompany: '1' };
const li = (mobilehide: number) =>
  personOf('2', user, { datas: { user_custom_info: { mobilehide } } });

const online = vi.spyOn(navigator, 'onLine', 'get');
beforeEach(() => {
  fakePage({ login: { uid: '1', cid: '5', name: 'Zhang', deptName: 'Desktop' } });
  online.mockReturnValue(true);
});
afterEach(() => {
  cleanup();
  clearPage();
  vi.clearAllMocks();
  document.body.replaceChildren();
});

test('a number shows once it is on record who looked at it', async () => {
  render(<Mobile person={li(0)} number={NUMBER} />);
  online.mockReturnValue(false);
  fireEvent.click(screen.getByText('查看'));
  await screen.findByText('网络连接失败');
  expect(actions.sendAuditLog).not.toHaveBeenCalled();

  online.mockReturnValue(true);
  actions.sendAuditLog.mockResolvedValueOnce({ err_code: '31', err_msg: 'not written' });
  fireEvent.click(screen.getByText('查看'));
  await screen.findByText('not written');
  expect(screen.queryByText(NUMBER)).toBeNull();

  actions.sendAuditLog.mockResolvedValueOnce({ err_code: '0' });
  fireEvent.click(screen.getByText('查看'));
  await screen.findByText(NUMBER);
  expect(actions.sendAuditLog).toHaveBeenLastCalledWith({
    op_type: 'display_mobile',
    op_objs: ['2'],
    desc: `Zhang(5-1-Desktop)查看了Li(5-2-)的手机号${NUMBER}`,
  });
});

test('a hidden number is asked for, and may turn out to be none', async () => {
  render(<Mobile person={li(1)} number="" />);
  fireEvent.click(screen.getByText('申请查看'));
  fireEvent.click(await screen.findByText('取消'));
  fireEvent.click(screen.getByText('申请查看'));
  actions.applyMobileNumber.mockResolvedValueOnce({ err_code: '0', datas: {} });
  fireEvent.click((await screen.findAllByText('确定')).at(-1) as HTMLElement);
  await screen.findByText('-');
  expect(actions.applyMobileNumber.mock.calls).toEqual([[{ target_uid: '2', target_cid: '5' }]]);
  expect([needsMobileRow(li(1), ''), needsMobileRow(li(0), '')]).toEqual([true, false]);
});
