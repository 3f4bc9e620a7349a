// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { Draft } from '../../store/sessions/drafts';
import { startStore } from '../../store/store.fake';

// Fixed answers, so that any file passes for a picture of 1 by 1 and nothing has to be decoded.
vi.mock(import('../../../shared/shared-utils'), () => ({
  isImgFile: () => true,
  getImgFileInfo: async () => ({ width: 1, height: 1, blobUrl: 'blob:1' }),
}));
const draft: Draft = { txt: 'Look: ', msgs: [{ key: 'txt', val: 'Look: ' }] };

/**
 * Spies stand in for reading and updating drafts, so the test decides what a draft holds and sees
 * what is written back.
 */
async function start() {
  const { session } = (await startStore()).action;
  const readDraft = vi.spyOn(session, 'readDraft').mockImplementation(async () => draft);
  const updateDrafts = vi.spyOn(session, 'updateDrafts').mockReturnValue();
  const { insertImgs2MsgIpt } = await import('./pictures');
  return { readDraft, updateDrafts, insertImgs2MsgIpt };
}

// The window outlives a test, and with it the editor that was put there.
afterEach(() => {
  window._msgInputCom = null;
  clearPage();
});

/**
 * Opens a conversation by replacing the editor on the window; the returned mock tells whether that
 * editor got pictures.
 */
const editor = (sessionId: string) => {
  const insertImgs = vi.fn();
  Object.assign(window, { _msgInputCom: { sessionId, insertImgs, state: {} } });
  return insertImgs;
};

test('a picture waits where it was meant for when another conversation is opened meanwhile', async () => {
  const { readDraft, updateDrafts, insertImgs2MsgIpt } = await start();
  const file = new File(['a'], 'a.png');
  const meant = editor('5');
  await insertImgs2MsgIpt([file]);
  expect(meant).toHaveBeenCalledOnce();
  // Not awaited yet: conversation 6 has to open while the picture is still being prepared for 5.
  const isTaken = insertImgs2MsgIpt([file]);
  const next = editor('6');
  expect(await isTaken).toBe(true);
  // The 1 is from the first, undisturbed insertion; the second went into the draft of 5.
  expect([meant, next].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  const inDraft = {
    txt: 'Look: [图片]',
    msgs: [...draft.msgs, expect.objectContaining({ key: 'img', file })],
  };
  expect(updateDrafts).toHaveBeenCalledExactlyOnceWith('5', expect.objectContaining(inDraft));

  // The user opens the conversation while its draft is being read, and gets the old one.
  let late: ReturnType<typeof editor> | undefined;
  readDraft.mockImplementationOnce(async () => {
    late = editor('5');
    return draft;
  });
  await insertImgs2MsgIpt([file], false, '5');
  // The late editor got the picture, and the count of draft updates stays at the earlier 1.
  expect([late?.mock.calls.length, updateDrafts.mock.calls.length]).toEqual([1, 1]);
});
