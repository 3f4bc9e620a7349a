// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, startStore } from '../store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

/**
 * The default uid '1' stands for the logged-in user, since a notice counts as found only when its
 * own sender matches the login.
 */
const notice = (srv_msg_id: string, v: string, uids: string[], uid = '1'): Rec => ({
  srv_msg_id,
  from_uid: uid,
  msg: { r: { type: '15' }, u: { uid }, dt: [{ call: { txt: { v }, receivers: { uids } } }] },
});

// A row ends in '0' only if sender, trimmed text, receivers and a later id all fit. The other four
// break one of these each, and the failed answer '-3' stays.
test.each<[string, Rec, code: string]>([
  ['has arrived', notice('71', 'Fire', ['5', '6']), '0'],
  ['is an older one', notice('70', 'Fire', ['5', '6']), '-3'],
  ['says something else', notice('71', 'Rain', ['5', '6']), '-3'],
  ['is for somebody else', notice('71', 'Fire', ['7']), '-3'],
  ['is somebody else’s', notice('71', 'Fire', ['5', '6'], '2'), '-3'],
])(
  'a strong notice whose answer was lost is looked for: what is there %s',
  async (_, there, err_code) => {
    // Every send gets '-3', so only the pulled page can turn the result into '0'.
    const GoCreateCall = vi.fn(async () => answered({}, '-3'));
    const group = { GoSyncMsg: async () => answered({ msg_list: [there] }) };
    const { action } = await startStore({ io: { msg: { GoCreateCall }, group } });
    // With '70' as the last known id, notice 71 is later and counts, while an equal 70 was there
    // before the request.
    action.session.update({ key: '9', value: { id: '9', type: '2', maxServerId: '70' } });
    const answer = await action.message.createCall({
      content: 'Fire ',
      conversation: { type: '2', targeted: '9' },
      to_users: ['5', '6'].map((uid) => ({ uid, cid: '7' })),
    });
    expect(answer).toMatchObject({ res: { err_code } });
    // Even where nothing is found, the notice isn't sent again.
    expect(GoCreateCall).toHaveBeenCalledOnce();
  },
);
