// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { PickerItemType, SelectionEntry, WebImProps } from 'component-kit';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { answered, startStore } from '../../store/store.fake';

// The page runs patterns in a worker, which jsdom lacks.
vi.mock(import('./pattern'), () => ({
  // undefined means that the pattern itself can't be used, which is not the same as false for a
  // value that doesn't fit it.
  matches: async (pattern: string, value: string) =>
    pattern === '(' ? undefined : new RegExp(pattern).test(value),
}));

const GoActionMsg = vi.fn();
const GoGetUserInfoAcc = vi.fn();

/**
 * Shows one message of an app in a freshly started store. The answers are set here because each
 * test may replace them afterwards, and prepare runs before the message component is imported and
 * drawn.
 */
async function draw(attachment: object, prepare?: () => Promise<void>): Promise<void> {
  GoActionMsg.mockResolvedValue({ res: { err_code: '0' }, datas: {} });
  GoGetUserInfoAcc.mockResolvedValue(answered({ users: [{ uid: '77' }] }));
  await startStore({
    login: { uid: '1', cid: '7', name: 'Me', account: 'me' },
    io: { msg: { GoActionMsg }, user: { GoGetUserInfoAcc } },
  });
  await prepare?.();
  const { MessageItem } = await import('../message-item');
  const u = { uid: '2001', n: 'App', appid: 'a1' };
  const msg = { r: { type: '12' }, u, dt: [{ attachment: { ...attachment } }] };
  render(<MessageItem data={{ serverId: '9', msg }} sessionData={{ id: '2001', type: '3' }} />);
}

afterEach(() => {
  cleanup();
  clearPage();
  vi.clearAllMocks();
  document.body.replaceChildren();
  globalThis._zxToasts = undefined;
});

/**
 * The asynchronous act lets promises that the click sets off settle before the test goes on.
 */
const press = (name: string) => act(async () => fireEvent.click(screen.getByText(name)));
/**
 * Reads the latest request only, and gives undefined if nothing was sent.
 */
const sent = () => GoActionMsg.mock.lastCall?.[0].message;
const input = (type: string, more: object = {}) => ({ type, ...more });

// Each row gives a field's input and the notice expected for it; without a notice the card has to
// be sent. A blank ' ' passes because only '' counts as empty text, while the combox fails because
// its value is looked up under input.combox, which is missing here.
test.each<[string, object, string]>([
  ['empty', input('text', { must: true }), 'Name不能为空'],
  ['only blanks', input('text', { must: true, text: ' ' }), ''],
  ['without a choice', input('combox', { must: true, list: [] }), 'Name不能为空'],
  ['people, who are never asked for', input('userpicker', { must: true }), ''],
  ['a letter among digits', input('text', { regex: '^\\d+$', text: '1a' }), 'Name格式不正确'],
  ['a pattern that is none', input('text', { regex: '(', text: 'x' }), ''],
])('a field that is %s', async (_, given, told) => {
  // The pattern '(' makes the check log an error before it lets the value through, so the console
  // is kept quiet.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await draw({ fields: [{ name: 'Name', input: given }], action: [{ text: 'Go' }] });
  await press('Go');
  expect(document.querySelector('.message-notice')?.textContent ?? '').toBe(told);
  // The three expectations go together: a notice means no request and one marked field, no notice
  // means one request and no mark.
  expect(GoActionMsg).toHaveBeenCalledTimes(told ? 0 : 1);
  expect(document.querySelectorAll('.has-error')).toHaveLength(told ? 1 : 0);
  log.mockRestore();
});

// Members that the client doesn't know, such as own, have to survive the round trip. The untouched
// checkbox goes out as false, and the button's type 'x' as ''.
test('the app gets its own record back, with what was entered', async () => {
  await draw({
    id: 'c',
    value: { any: 1 },
    fields: [
      { name: 'A', input: input('text', { own: 5, expand: false }) },
      { name: 'B', input: input('checkbox') },
    ],
    action: [{ text: 'Go', type: 'x', own: 6 }],
  });
  // A starts folded away. Opening the details turns its expand from false to true, and the record
  // that is sent carries that too.
  await press('展开详情');
  fireEvent.change(screen.getByLabelText('A'), { target: { value: 'typed' } });
  await press('Go');
  // toEqual takes a member that is undefined for one that is missing, so cid and account of the
  // sender may be either.
  expect(sent()).toEqual({
    msgid: '9',
    user: { uid: '1', cid: '7', name: 'Me', account: 'me' },
    sender: { uid: '2001', cid: undefined, name: 'App', account: undefined },
    conversation: { type: 'app', targeted: '2001' },
    appid: 'a1',
    id: 'c',
    value: { any: 1 },
    fields: [
      { name: 'A', input: { type: 'text', own: 5, expand: true, text: 'typed' } },
      { name: 'B', input: { type: 'checkbox', checkbox: false } },
    ],
    action: [{ text: 'Go', type: '', own: 6 }],
  });
});

// result_type decides once the app has answered: '0' is a success even beside err_code '9', and 1
// is an error even beside err_code '0'. Without datas, the user is told that the submission may
// still have taken effect.
test.each([
  [{ res: { err_code: '9' }, datas: { result_msg: 'fine', result_type: '0' } }, 'success', 'fine'],
  [{ res: { err_code: '0' }, datas: { result_msg: 'no', result_type: 1 } }, 'error', 'no'],
  [{ res: { err_code: '-3' } }, 'error', '应用没有答复，提交可能已生效，请确认后再重试'],
])('tells what the app or nobody has answered: %o', async (answer, status, told) => {
  await draw({ action: [{ text: 'Go' }] });
  // This has to follow draw, which sets the usual answer; it replaces that for the next request
  // alone.
  GoActionMsg.mockResolvedValueOnce(answer);
  await press('Go');
  expect(document.querySelector(`.message-notice-${status}`)?.textContent).toBe(told);
});

test('a button that asks first sends once, and nothing without a yes', async () => {
  await draw({ action: [{ text: 'Go', confirm: { title: 'Sure?' } }] });
  await press('Go');
  await press('取消');
  expect(GoActionMsg).not.toHaveBeenCalled();
  // A promise that never settles keeps the card in its sending state, so that the last press meets
  // a request still under way.
  GoActionMsg.mockReturnValue(new Promise(() => {}));
  await press('Go');
  // The last match is taken because getByText would throw if the page held more than one such
  // button.
  await act(async () => fireEvent.click(screen.getAllByText('确定').at(-1) as HTMLElement));
  expect(screen.getByText('loading...')).toBeTruthy();
  await press('Go');
  expect(GoActionMsg).toHaveBeenCalledTimes(1);
});

// The last member of each row is the line shown in place of the card. Fields and a body of the
// wrong type count as nothing to draw and must not throw.
test.each<[string, object, string]>([
  [
    'a platform it isn’t for',
    { platformSupport: '1', head: { text: 'x' } },
    '收到不支持的消息，请在手机端查看',
  ],
  ['nothing in it', { fields: 'x', body: 7 }, '[应用消息]'],
  ['more fields than anybody fills in', { summary: 'much', fields: Array(501).fill({}) }, 'much'],
])('a card with %s reads as a line', async (_, attachment, line) => {
  await draw(attachment);
  expect(screen.getByText(line)).toBeTruthy();
  expect(document.querySelector('.app-card')).toBeNull();
});

test('people who are chosen are known as what they were known as', async () => {
  const who = {
    name: 'Who',
    input: input('complexpicker', { childtype: 1, complexpicker: { account: ['li'] } }),
  };
  // The kind of an entry stands in the item of its path, not in the entry itself.
  const entry = (key: string, itemType: PickerItemType): SelectionEntry => ({
    key,
    account: `account of ${key}`,
    path: [{ key, itemType }],
  });
  // Replaces the picker with a button that confirms one person, one department and one group at
  // once.
  const WebIm = vi.fn(({ onClickBtn }: WebImProps) => {
    const chosen = [entry('5', 'user'), entry('d', 'dept'), entry('g', 'internalGroup')];
    const choose = () => onClickBtn?.({ key: 'ok' }, chosen);
    return (
      <button type="button" onClick={choose}>
        take them
      </button>
    );
  });
  // The picker is swapped in prepare, so it is in place before the message is drawn.
  await draw({ fields: [who], action: [{ text: 'Go' }] }, async () => {
    (await import('component-kit')).Tree.WebIm = WebIm;
  });
  expect(screen.getByText('已选1个成员')).toBeTruthy();
  await press('选择');
  // The card names only the account 'li'. The picker still gets key '77', the uid that the mocked
  // user request answers with.
  expect(WebIm.mock.lastCall?.[0]).toMatchObject({
    title: 'Who',
    max: 1000,
    isIntegration: true,
    searchShow: true,
    init: [{ key: '0' }, { key: '-1' }],
    selectedList: [{ key: '77', type: 'user' }],
  });
  await press('take them');
  expect(screen.getByText('已选1个成员、1个部门、1个群')).toBeTruthy();
  await press('Go');
  // People go back by account, departments and groups by key. The new choice replaces the old one,
  // so 'li' is gone.
  expect(sent().fields[0].input.complexpicker).toEqual({
    account: ['account of 5'],
    dept: ['d'],
    group: ['g'],
  });
});
