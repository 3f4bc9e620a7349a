// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, type FakeEscStack, fakePage } from '../../../shared/page/page.fake';
import type { AppBridge, Group } from '../types';
import { device } from './index';

const openH5App = vi.fn();
/**
 * Takes the place of the desktop client, which the notices reach as a member of window.
 */
const desktop = { sendNotify: vi.fn(), killNotify: vi.fn(), setMsgBoxConversations: vi.fn() };

let esc: FakeEscStack;
let bus: ReturnType<typeof fakePage>['bus'];
let api: Group;

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('__zxDesktop__', desktop);
  ({ esc, bus } = fakePage());
  const app: AppBridge = {
    id: '7',
    visibleState: 'visible',
    listedOrigin: '',
    event() {},
    handler: (key) => (key === 'biz.util.openH5App' ? openH5App : undefined),
  };
  // The group is new for each test, but the list of toasts on show belongs to the module and
  // carries over from one test to the next.
  api = device(app).notification;
});
afterEach(() => {
  // Ends the dialogs that a test has left open, such as those clicked beside. It needs the bus, so
  // it comes before clearPage.
  act(() => bus.emit('logout'));
  clearPage();
  vi.unstubAllGlobals();
});

/** Calls an operation that asks something, does what the user does, and tells the answer. */
async function ask(name: string, data: object, answer: () => unknown) {
  const heard = vi.fn();
  // The void keeps act from waiting for the operation's own promise, which doesn't settle before
  // the user has answered in the next step.
  await act(async () => void Promise.resolve(api[name]?.(data)).then(heard));
  await act(async () => void answer());
  // An answer without a value is [undefined], as alert gives it. 'nothing' means that no answer
  // came at all.
  return heard.mock.lastCall ?? 'nothing';
}

const press = (name: string) => () => fireEvent.click(screen.getByRole('button', { name }));
const pressEsc = () => esc.press();
const pressBeside = () =>
  fireEvent.click(screen.getByRole('dialog').parentElement ?? document.body);
const shown = () => screen.queryAllByRole('dialog').length;

const ASKS = { message: 'Sure?', buttonLabels: ['Yes', 'No'] };
const LIST = { otherButtons: ['one', 'two'] };

// The last column is the argument list of the answer. A click beside alert or confirm leaves the
// question open, while an action sheet takes it for a cancel and answers '-1'.
test.each([
  ['alert', { message: 'Done' }, press('确定'), [undefined]],
  ['alert', { message: 'Done' }, pressEsc, [undefined]],
  ['alert', { message: 'Done' }, pressBeside, 'nothing'],
  ['confirm', ASKS, press('No'), [{ buttonIndex: '1' }]],
  ['confirm', ASKS, pressEsc, [{ buttonIndex: '-1' }]],
  ['confirm', ASKS, pressBeside, 'nothing'],
  ['prompt', { value: 'a' }, press('确定'), [{ buttonIndex: '0', isEnter: true, value: 'a' }]],
  ['actionSheet', LIST, press('two'), [{ buttonIndex: '1' }]],
  ['actionSheet', LIST, press('取消'), [{ buttonIndex: '-1' }]],
  ['actionSheet', { ...LIST, cancelButton: '' }, pressBeside, [{ buttonIndex: '-1' }]],
])('%s with %j', async (name, data, answer, heard) => {
  expect(await ask(name, data, answer)).toEqual(heard);
});

test('a dialog or toast without a text isn’t shown', () => {
  // The refusal is returned at once and not as a promise, so nothing is awaited.
  for (const name of ['alert', 'confirm', 'toast']) expect(api[name]?.({})).toEqual({ _code: '1' });
  expect(shown()).toBe(0);
});

// The digits in '00:00' aren't tokens of dayjs and come out as they are, which is the midnight
// that a day is cut to.
test.each([
  [false, 'YYYY-MM-DD 00:00'],
  [true, 'YYYY-MM-DD HH:mm'],
])(
  'a date is answered to its day, and with the switch on (%s) to its minute',
  async (isOn, format) => {
    // Has seconds, and no zone: the cut to 15:16 or to 00:00 shows, and the day is the same
    // wherever the test runs.
    const time = dayjs('2027-03-04T15:16:17');
    const answer = async () => {
      // The switch comes before the button, since the answer is made from what is chosen at the
      // click.
      if (isOn) await act(async () => void fireEvent.click(screen.getByRole('switch')));
      press('确定')();
    };
    // The text 'true' has to count like the boolean, or there would be no switch to click.
    const options = { activeDate: time.valueOf(), showSwitch: 'true' };
    expect(await ask('datePicker', options, answer)).toEqual([
      {
        buttonIndex: '0',
        switchValue: String(isOn),
        fmt: time.format(format),
        timeStamp: String(time.startOf(isOn ? 'minute' : 'day').valueOf()),
      },
    ]);
  },
);

test('an app’s questions end with the login', async () => {
  for (const name of ['confirm', 'prompt', 'actionSheet']) {
    expect(await ask(name, ASKS, () => bus.emit('logout'))).toBe('nothing');
  }
  // A closed dialog must not keep its place among those that wait for Esc.
  expect(esc.held).toEqual([]);
});

test('toasts that never close make room for newer ones, and go with the app', async () => {
  const gone = vi.fn();
  const toasts = () =>
    [...document.querySelectorAll('.kv-message-notice')].map((one) => one.textContent);
  // With a duration of 0 none closes by itself. Five may stand, so each from the sixth on closes
  // the oldest: 0 to 14 go, which makes 15 answers, and 15 to 19 stay.
  for (let count = 0; count < 20; count += 1) {
    void Promise.resolve(api.toast?.({ text: count, duration: 0 })).then(gone);
  }
  // Waits, because each toast starts from a timer and then queues behind the one before it.
  await vi.waitFor(() => expect(toasts()).toEqual(['15', '16', '17', '18', '19']));
  await vi.waitFor(() => expect(gone).toHaveBeenCalledTimes(15));
  api.destroy?.();
  await vi.waitFor(() => expect(toasts()).toEqual([]));
});

test('a notice leads back to the app with what it has left there', () => {
  api.showDeskNotify?.({ title: 'a', body: 'b', params: { c: 1 } });
  const [notice] = desktop.sendNotify.mock.lastCall ?? [];
  // Without a key the notice gets the default tag. The match is partial, since the notice also
  // carries its click handler.
  expect(notice).toMatchObject({ tag: 'by_h5app', title: 'a', body: 'b' });
  notice.onClick();
  const params = { c: 1, _byDeskNotifyClick: true };
  expect(openH5App).toHaveBeenCalledWith({ appId: '7', params });
});
