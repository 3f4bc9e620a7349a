// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { toast } from '../../../shared/widgets/toast';
import { asked, ok, settled } from './io.fake';
import { openTrain } from './train.fake';

vi.mock('../../io', () => import('./io.fake'));
const error = vi.spyOn(toast, 'error');
afterEach(clearPage);

const confs = (key: string, value: unknown, md5 = 'm') => [
  { key, value: JSON.stringify(value), md5 },
];
const withClasses = (...classifies: unknown[]) => {
  const opened = openTrain();
  opened.train.updateMsgTrainConf(confs('conversation_classify', { classifies }));
  return opened;
};
/**
 * Reads back the last write: the first conf of the call, with its value parsed. If nothing was
 * written, `value` is undefined and `JSON.parse` throws, which fails the test.
 */
const written = () => {
  const [{ value, ...conf }] = asked('GoSetConfByKeys').mock.lastCall?.[0].conf_datas ?? [{}];
  return { ...conf, value: JSON.parse(value) };
};
const mine = { id: '1700000000000', name: 'Mine', isShow: 1, conversations: ['70'] };

// Missing built-in classes go behind the first stored one, or in front of all if class 1 is
// missing too. In the last row 1 stays first, 3 2 5 6 are filled in, and the stored 7 4 follow.
test.each([
  ['nothing', undefined, '1 3 2 4 5 6 7'],
  ['no JSON', 'oops', '1 3 2 4 5 6 7'],
  ['all and one of the user', [{ id: '1', isShow: 1 }, mine], `1 3 2 4 5 6 7 ${mine.id}`],
  ['one of the user', [mine], `1 3 2 4 5 6 7 ${mine.id}`],
  ['an order of its own', [{ id: 1 }, { id: 7 }, { id: 4 }], '1 3 2 5 6 7 4'],
])('classes stored as %s are completed', (_what, classifies, order) => {
  const { train, state } = openTrain();
  // `JSON.stringify` drops an undefined field, so the first row stores an empty object, while
  // 'oops' goes in raw as text that cannot be parsed.
  const value = classifies === 'oops' ? 'oops' : JSON.stringify({ classifies });
  train.updateMsgTrainConf([{ key: 'conversation_classify', value, md5: 'm' }]);
  expect(state.convGroup.list.map(({ id }) => id).join(' ')).toBe(order);
  expect(state.convGroup.md5).toBe('m');
});

test('only the first class has a tab at the beginning, and a newer client’s class has a name', () => {
  // Id 8 lies in the built-in range but has no definition, hence the name made from the id. Class
  // 1 is filled in with a tab, the other missing ones without.
  const { state } = withClasses({ id: '8', isShow: 1 });
  const shown = state.convGroup.list.filter(({ isShow }) => isShow === 1);
  expect(shown.map(({ ui_name }) => ui_name)).toEqual(['全部', '未知分组-8']);
  expect(shown[1]).toMatchObject({ isBuiltin: true, isUnknow: true });
});

test('each class knows its conversations', () => {
  const { state } = withClasses(mine, { ...mine, id: '1700000000001', isShow: 0, name: 'Hidden' });
  fakePage({ sessions: { 70: { isCall: '0', mark: 3 }, 71: { isCall: '1', mark: 3 } } });
  const classesOf = (session: { id: string; type: string; label?: number }) =>
    state.convGroup.list.filter((one) => one.incSesId(session)).map(({ ui_name }) => ui_name);
  // 70 is unread because `isCall` is 0 and `mark` is 3. Hidden holds it too, as the lack of a tab
  // does not change what a class lists. The class for ungrouped ones is absent, since Mine has a
  // tab and lists 70.
  expect(classesOf({ id: '70', type: '2' })).toEqual(['全部', '群聊', '未读', 'Mine', 'Hidden']);
  expect(classesOf({ id: '71', type: '1', label: 1 })).toEqual([
    '全部',
    '单聊',
    '免打扰',
    '未分组',
    '数字人',
  ]);
});

test('what was unread stays in that class until the user turns to another', () => {
  const { train, state } = withClasses();
  const session = { isCall: '0', mark: 3 };
  fakePage({ sessions: { 70: session } });
  const unread = state.convGroup.list.find(({ id }) => id === '4');
  const isListed = () => unread?.incSesId({ id: '70' });
  train.setCurrConvClsId('4');
  // The next check depends on this question: it notes 70 as unread while class 4 is open, and that
  // note keeps it listed once `mark` is 0.
  expect(isListed()).toBe(true);
  session.mark = 0;
  expect(isListed()).toBe(true);
  train.setCurrConvClsId(null);
  train.setCurrConvClsId('4');
  expect(isListed()).toBe(false);

  session.mark = 1;
  expect(isListed()).toBe(true);
  session.mark = 0;
  // Destroying has to drop the note as well, although no other class was opened in between.
  train.destroy();
  expect(isListed()).toBe(false);
});

test('classes are saved in their short form, and a class without a tab is left first', async () => {
  const { train, state } = withClasses({ id: '1', isShow: 1 }, mine);
  train.setCurrConvClsId(mine.id);
  asked('GoSetConfByKeys').mockResolvedValue({ err_code: '10002031', err_msg: 'changed' });
  // The write is refused, yet the open tab has been left, because that happens before the write is
  // sent.
  expect(await train.updateConvCls(mine.id, { isShow: 0, name: '' })).toBe(false);
  expect(state.convGroup.currClsId).toBeNull();
  expect(written()).toMatchObject({ key: 'conversation_classify', md5: 'm' });
  const { classifies } = written().value;
  // The completed list is written, so the other built-in classes stand between these two. The
  // empty name is gone from the entry.
  expect([classifies[0], classifies.at(-1)]).toEqual([
    { id: '1', isShow: 1 },
    { id: mine.id, isShow: 0, conversations: ['70'] },
  ]);
  expect(error).toHaveBeenCalledWith({ content: '保存失败(changed)', duration: 5 });
  expect(await train.updateConvCls('1', { isShow: 1 })).toBe(false);
  expect(await train.updateConvCls('99', {})).toBe(false);

  asked('GoSetConfByKeys').mockResolvedValue(ok());
  const added = await train.addConvCls('New', '71');
  expect(added).toMatchObject({ name: 'New', conversations: ['71'], isShow: 1 });
  expect(written().value.classifies[1]).toEqual(added);
});

test('folded groups keep their order and what other clients stored beside them', async () => {
  const { train } = openTrain();
  // The number is beyond 2 to the power of 53, so a plain parse would round it. Its exact digits
  // must come out, now as a string.
  const big = '9007199254740993123';
  const value = `{"group":["1",${big}],"other":7}`;
  train.updateMsgTrainConf([{ key: 'folded_conv', value, md5: 'm' }]);
  expect(train.getFoldGidsMap()).toEqual({ 1: true, [big]: true });
  await train.updateFoldGroupIds('add', '1');
  expect(written()).toEqual({
    key: 'folded_conv',
    md5: 'm',
    value: { group: [big, '1'], other: 7 },
  });
  await train.updateFoldGroupIds('toogle', '1');
  expect(written().value.group).toEqual([big]);
  // Each call starts from the loaded group of 1 and `big`, as the writes do not change the state
  // here. That is why 1 is back after it was taken out above.
  await train.updateFoldGroupIds('toogle', '2');
  expect(written().value.group).toEqual(['1', big, '2']);
  expect(train.hasFoldGid('2')).toBe(false);
});

test('a group is folded only when the stored ones are known', async () => {
  const { train } = openTrain();
  // The group is not loaded yet, so it is read first. A failed read must stop the write, or a
  // group holding 2 alone would replace the stored one.
  asked('GoGetConfByKeys').mockResolvedValueOnce({ err_code: '-3' });
  expect(await train.updateFoldGroupIds('add', '2')).toBe(false);
  expect(asked('GoSetConfByKeys')).not.toHaveBeenCalled();
  const stored = confs('folded_conv', { group: ['1'] });
  asked('GoGetConfByKeys').mockResolvedValueOnce(ok({ conf_datas: stored }));
  expect(await train.updateFoldGroupIds('add', '2')).toBe(true);
  expect(written()).toMatchObject({ md5: 'm', value: { group: ['1', '2'] } });
});

test('the list goes back to its place when the folded groups close', async () => {
  vi.useFakeTimers();
  const { train } = openTrain();
  document.body.innerHTML = '<div class="im-session-list-scroll"></div>';
  const list = document.body.firstElementChild ?? document.body;
  list.scrollTop = 120;
  train.setFoldConvCurr('group');
  expect([list.scrollTop, train.isFoldConvCurr('group')]).toEqual([0, true]);
  list.scrollTop = 30;
  train.setFoldConvCurr(null);
  expect(list.scrollTop).toBe(120);
  // The list is drawn anew meanwhile, from its top.
  list.scrollTop = 0;
  // The timer scrolls a second time, which makes up for the redraw.
  vi.runAllTimers();
  expect(list.scrollTop).toBe(120);
  vi.useRealTimers();
  await settled();
});
