// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import { emptyDisk, idsOf, startStore } from '../store/store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

test('the server pins and mutes; an app that says the same does not', async () => {
  const { action, state } = await startStore({ mainInfo: { locaIdxDb: false } });
  const { changeSettings } = await import('./setting-changes');
  // The weights 4 and 5 put conversation 5 first, so the list starts as '5 4' and pinning 4 must
  // visibly turn it round.
  for (const id of ['4', '5']) {
    action.session.update({ key: id, value: { id, type: '1', sortWeight: Number(id) } });
  }
  const content = { chat_id: '4', sticky: '1', sticky_tm: '99' };
  const push_msg = { protocol: '1002', content };
  // The app 2001 is not SYSTEM_APP: changeSettings returns before it touches the store, and the
  // order stays.
  changeSettings({ from_app_id: '2001', push_msg });
  expect(idsOf(state.session.sessionList)).toBe('5 4');

  changeSettings({ from_app_id: '1', push_msg });
  // This notice carries only msg_setting. The missing sticky fields are dropped before the merge,
  // so isTop and topTime from the notice before must survive.
  changeSettings({
    from_app_id: '1',
    push_msg: { protocol: '1002', content: { chat_id: '4', msg_setting: '1' } },
  });
  expect(idsOf(state.session.sessionList)).toBe('4 5');
  expect(state.session.sessionInfo.get('4')).toMatchObject({
    isTop: '1',
    topTime: '99',
    isCall: '1',
  });
});
