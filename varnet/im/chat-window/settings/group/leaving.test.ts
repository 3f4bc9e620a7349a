// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage } from '../../../../shared/page/page.fake';
import { answered, emptyDisk, startStore } from '../../../store/store.fake';

beforeEach(emptyDisk);
// Each case looks for its words in the whole body. A dialog left over from the first case would
// let the second pass, since both expect 转让群主.
afterEach(() => {
  clearPage();
  document.body.replaceChildren();
});

const listOf = (...uids: string[]) =>
  answered({ update_all: '1', members: uids.map((uid) => ({ uid })) });

// The group's owner is '1'. Two members, or a refused list, must lead to handing over, and a list
// with him alone to the plain warning.
test.each([
  ['others are there', listOf('1', '2'), '转让群主'],
  ['nobody knows who is there', answered({}, '-6'), '转让群主'],
  ['he is the last one', listOf('1'), '退群后'],
])('an owner who quits is told what comes first: %s', async (_when, members, told) => {
  const io = { group: { GoSyncGroupMemberList: async () => members } };
  const { action } = await startStore({ mainInfo: { locaIdxDb: false }, io });
  action.group.setGroupInfo('9', { id: '9', mainUid: '1' });
  const { askToQuit } = await import('./leaving');
  void askToQuit('9');
  await expect.poll(() => document.body.textContent).toContain(told);
});
