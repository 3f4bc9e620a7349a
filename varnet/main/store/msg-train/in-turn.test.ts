// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toast } from '../../../shared/widgets/toast';
import { asked, ok, pushes, settled } from './io.fake';
import { openTrain } from './train.fake';

// Vitest moves this call above the imports, so the fake is loaded inside the function and not
// taken from an import at the top.
vi.mock('../../io', () => import('./io.fake'));
const error = vi.spyOn(toast, 'error');

type Conf = { key: string; value: string; md5: string };

/** The server's settings: it refuses a write that doesn't name the newest digest, and takes its time. */
let stored: Map<string, Conf>;
/**
 * Goes on counting through all tests, so no two writes ever share a digest.
 */
let writes = 0;

/**
 * Tests also call this directly to play another device: the content and digest change without any
 * request from the store under test.
 */
function put(key: string, value: object): Conf {
  writes += 1;
  const conf = { key, value: JSON.stringify(value), md5: `m${writes}` };
  stored.set(key, conf);
  return conf;
}

const storedIn = (key: string) => JSON.parse(stored.get(key)?.value ?? '{}');

const mine = (id: number, more = {}) => ({
  id: `170000000000${id}`,
  name: `C${id}`,
  isShow: 1,
  ...more,
});
/**
 * A reply's id is the class id followed by its position, so the first reply of class 20 is `200`.
 */
const replies = (id: string, ...texts: string[]) => ({
  classify_id: id,
  classify_name: `R${id}`,
  replys: texts.map((txt, at) => ({ id: `${id}${at}`, txt, type: 1 })),
});

/**
 * One stale digest refuses all settings of the write, while a setting without a digest passes. The
 * check comes after the first wait and stores without another, so nothing can slip in between. The
 * second wait holds back the answer although the write is already stored.
 */
async function store({ conf_datas }: { conf_datas: Conf[] }) {
  await settled();
  const isStale = conf_datas.some(({ key, md5 }) => md5 && stored.get(key)?.md5 !== md5);
  if (isStale) return { err_code: '10002031', err_msg: 'changed on another device' };
  const written = conf_datas.map(({ key, value }) => put(key, JSON.parse(value)));
  await settled();
  return ok({ conf_datas: written });
}

async function open() {
  const opened = openTrain();
  asked('GoGetConfByKeys').mockImplementation(async ({ keys }: { keys: string[] }) => {
    // Looked up before the wait, so the answer shows what was stored when the question came, even
    // if a write lands meanwhile.
    const found = keys.flatMap((key) => stored.get(key) ?? []);
    await settled();
    return ok({ conf_datas: found });
  });
  asked('GoSetConfByKeys').mockImplementation(store);
  // Both reads finish before a test begins, so each starts with known content and digests.
  await opened.train.getCloudConfs();
  await opened.train.getQuickReplyConf();
  return opened;
}

beforeEach(() => {
  stored = new Map();
  put('folded_conv', { group: ['1'] });
  put('conversation_classify', { classifies: [{ id: '1', isShow: 1 }, mine(1), mine(2)] });
  put('fast_reply', { classifys: [replies('20', 'later'), replies('30')] });
});
afterEach(() => error.mockClear());

test('groups that are folded one after the other all stay folded', async () => {
  const { train } = await open();
  // None waits for the one before. The stored list goes from 1 to 1, 2, then 1, 2, 3, and since 1
  // is already folded, the last toggle leaves 2, 3. Each write has to name the digest that the
  // previous one produced.
  const saved = ['2', '3', '1'].map((id) => train.updateFoldGroupIds('toogle', id));
  expect(await Promise.all(saved)).toEqual([true, true, true]);
  expect(storedIn('folded_conv').group).toEqual(['2', '3']);
  expect([train.hasFoldGid('1'), train.hasFoldGid('3')]).toEqual([false, true]);
});

test('a write whose answer was lost doesn’t stand in the way of the next', async () => {
  const { train } = await open();
  // Stores the first write but reports a failure, so the client still holds the old digest. The
  // second write has to find the newer one, and its result must contain 2 as well, although that
  // call answered false.
  asked('GoSetConfByKeys').mockImplementationOnce(async (data) => {
    await store(data);
    return { err_code: '-3', err_msg: 'offline' };
  });
  const saved = ['2', '3'].map((id) => train.updateFoldGroupIds('add', id));
  expect(await Promise.all(saved)).toEqual([false, true]);
  expect(storedIn('folded_conv').group).toEqual(['1', '2', '3']);
});

test('what another device changes while an answer is on its way is newer than that', async () => {
  const { train } = await open();
  train.initMsgTrain();
  const first = train.updateFoldGroupIds('add', '2');
  // Makes sure that the first write is stored before the other device's `put`, which thus gets the
  // newer digest.
  await vi.waitFor(() => expect(storedIn('folded_conv').group).toEqual(['1', '2']));
  const datas = [put('folded_conv', { group: ['1', '2', '9'] })];
  pushes.ToMsgTrainNotice.tell({ datas });
  expect(await first).toBe(true);
  expect(train.hasFoldGid('9')).toBe(true);
  // This change has to build on the pushed list: without 9 in the result, the other device's
  // change would be lost.
  expect(await train.updateFoldGroupIds('add', '3')).toBe(true);
  expect(storedIn('folded_conv').group).toEqual(['1', '2', '9', '3']);
});

test('classes that are changed one after the other keep each change', async () => {
  const { train, state } = await open();
  // The dialog for all of them opens before the new name has reached the server.
  const renamed = train.updateConvCls(mine(1).id, { name: 'Work' });
  const { list, md5 } = state.convGroup;
  const added = train.addConvCls('New', '70');
  // Leaves out `C2` and turns round all but the first class. Afterwards `C2` must be gone, since
  // the dialog dropped it, whereas `New`, which the dialog never saw, has to stay. `C1` still has
  // its old name here, but `Work` must survive.
  const [all, ...others] = list.filter(({ id }) => id !== mine(2).id);
  const sorted = train.saveConvClsConf([...(all ? [all] : []), ...others.reverse()], md5);
  const results = await Promise.all([renamed, added, sorted]);
  expect(results).toEqual([true, expect.objectContaining({ name: 'New' }), true]);
  // Classes stored without a name appear by their id, which is where the bare digits in the
  // expected order come from.
  const names = storedIn('conversation_classify').classifies.map(
    ({ id, name }: { id: string; name?: string }) => name ?? id,
  );
  expect(names).toEqual(['1', 'Work', '7', '6', '5', '4', '2', '3', 'New']);
});

test('quick replies that are changed one after the other keep each change', async () => {
  const { train, state } = await open();
  // Taken before any of the changes, and handed over again beside the edited classes, so that what
  // the dialog left out can be told from what it never knew.
  const shown = state.quickReplyConf.value.classifys ?? [];
  const saved = [
    train.addQuickReply('soon', '20'),
    train.editQuickReply('much later', '200', '20'),
    // Of the classes as they were shown, the dialog for them has left out one and named the other.
    train.replaceQuickReplyCls(
      shown
        .filter((one) => one.classify_id !== '30')
        .map((one) => ({ ...one, classify_name: 'Mine' })),
      shown,
    ),
    train.addQuickReply('now', '20'),
  ];
  for (const each of await Promise.all(saved)) expect(each).toEqual({ isOk: true, errMsg: '' });
  // The dialog's copy of class 20 holds only `later`. The new class name must therefore be saved
  // without bringing back that text or losing `soon`, which was added before it.
  const [first, ...others] = storedIn('fast_reply').classifys;
  expect(first.classify_name).toBe('Mine');
  expect(first.replys.map(({ txt }: { txt: string }) => txt)).toEqual([
    'much later',
    'soon',
    'now',
  ]);
  expect(others).toHaveLength(1);
});

test('after a broken line a change is made of what other devices have stored meanwhile', async () => {
  const { train } = await open();
  // These three writes are not pushed, so the client's lists and digests are out of date without
  // its knowing.
  put('folded_conv', { group: ['1', '9'] });
  put('conversation_classify', { classifies: [{ id: '1', isShow: 1 }, mine(1), mine(2), mine(3)] });
  put('fast_reply', { classifys: [replies('20', 'later', 'never')] });
  // Called directly before the changes, which therefore begin while the client still has the old
  // lists.
  train.confRenewal.soon();
  train.quickReplyRenewal.soon();
  const saved = await Promise.all([
    train.updateFoldGroupIds('add', '2'),
    train.updateConvCls(mine(3).id, { name: 'Theirs' }),
    train.addQuickReply('soon', '20'),
  ]);
  expect(saved).toEqual([true, true, { isOk: true, errMsg: '' }]);
  expect(storedIn('folded_conv').group).toEqual(['1', '9', '2']);
  // Only the other device has stored this class, so renaming it can succeed only after the
  // settings have been read again.
  expect(storedIn('conversation_classify').classifies).toContainEqual(mine(3, { name: 'Theirs' }));
  const [{ replys }] = storedIn('fast_reply').classifys;
  expect(replys.map(({ txt }: { txt: string }) => txt)).toEqual(['later', 'never', 'soon']);
});
