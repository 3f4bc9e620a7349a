// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { insertImgs2MsgIpt } from './pictures';

vi.mock('../../../shared/shared-utils', () => ({
  isImgFile: () => true,
  getImgFileInfo: async () => ({ width: 1, height: 1, blobUrl: 'blob:1' }),
}));
const draft = { txt: 'Look: ', msgs: [{ key: 'txt', val: 'Look: ' }] };
const session = vi.hoisted(() => ({ updateDrafts: vi.fn(), readDraft: vi.fn() }));
vi.mock('../../store', () => ({ store: { action: { session } } }));
const { updateDrafts, readDraft } = session;
readDraft.mockImplementation(async () => draft);

afterEach(() => {
  window._msgInputCom = null;
});

const editor = (sessionId: string) => {
  const insertImgs = vi.fn();
  Object.assign(window, { _msgInputCom: { sessionId, insertImgs, state: {} } });
  return insertImgs;
};

test('a picture waits where it was meant for when another conversation is opened meanwhile', async () => {
  const file = new File(['a'], 'a.png');
  const meant = editor('5');
  await insertImgs2MsgIpt([file]);
  expect(meant).toHaveBeenCalledOnce();
  const isTaken = insertImgs2MsgIpt([file]);
  const next = editor('6');
  expect(await isTaken).toBe(true);
  expect([meant, next].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  const inDraft = {
    txt: 'Look: [图片]',
    msgs: [...draft.msgs, expect.objectContaining({ key: 'img', file })],
  };
  expect(updateDrafts).toHaveBeenCalledExactlyOnceWith('5', expect.objectContaining(inDraft));

  // Who comes there while the draft is read gets it as it was.
  let late: ReturnType<typeof editor> | undefined;
  readDraft.mockImplementationOnce(async () => {
    late = editor('5');
    return draft;
  });
  await insertImgs2MsgIpt([file], false, '5');
  expect([late?.mock.calls.length, updateDrafts.mock.calls.length]).toEqual([1, 1]);
});
