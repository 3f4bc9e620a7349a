// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../shared/page/page.fake';
import type { Rec } from '../shared/values/read';

afterEach(clearPage);

// A row gives the group, the quit type, the uids taken out and whether the group stays listed. The
// user is '1' and only group '9' has a session, so the first two rows differ by the session alone.
test.each([
  ['taken out of a group that he talks in, the messages tell the user', '9', '1', ['1'], true],
  ['taken out of another one, he finds it here no more', '8', '1', ['1'], false],
  ['dissolved', '9', '2', ['1'], false],
  ['somebody else is taken out', '8', '1', ['5'], true],
])('%s', async (_what, group_id, quit_type, uids, isListed) => {
  let tell = (_push: Rec): void => {};
  // The fake `on` keeps the listener in `tell`, so a push is a plain call.
  const ToOtherNotice = { on: (listener: typeof tell) => (tell = listener), off: vi.fn() };
  const { bus } = fakePage({
    login: { uid: '1' },
    sessions: { 9: { id: '9' } },
    io: { group: { ToOtherNotice } as never },
  });
  // Imported after fakePage, because loading the store also creates it.
  const { listenToModules } = await import('./events');
  const { listenToGroups } = await import('./pushes');
  const { store } = await import('./store');
  listenToModules();
  listenToGroups();
  // Unless the group is listed first, its absence at the end would prove nothing.
  bus.emit('contactAddGroupGroupContacts', { group_id, name: 'A' });
  const content = { event: '10015', datas: { group_id, quit_type, uids } };
  tell({ from_app_id: '1', push_msg: { protocol: '1001', content } });
  expect(store.state.contacts.groupList.has(group_id)).toBe(isListed);
});
