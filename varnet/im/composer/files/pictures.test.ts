// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { insertImgs2MsgIpt } from './pictures';

vi.mock('../../../shared/shared-utils', () => ({
  isImgFile: () => true,
  getImgFileInfo: async () => ({ width: 1, height: 1, blobUrl: 'blob:1' }),
}));
const { updateDrafts } = vi.hoisted(() => ({ updateDrafts: vi.fn() }));
vi.mock('../../store', () => {
  const readDraft = async () => ({ txt: 'Look: ', msgs: [{ key: 'txt', val: 'Look: ' }] });
  return { store: { action: { session: { readDraft, updateDrafts } } } };
});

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
  expect(updateDrafts).toHaveBeenCalledExactlyOnceWith('5', {
    txt: 'Look: [图片]',
    msgs: [
      { key: 'txt', val: 'Look: ' },
      { key: 'img', file, width: 1, height: 1 },
    ],
  });
});
