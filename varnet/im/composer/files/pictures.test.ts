// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { insertImgs2MsgIpt } from './pictures';

vi.mock('../../../shared/shared-utils', () => ({
  isImgFile: () => true,
  getImgFileInfo: async () => ({ width: 1, height: 1, blobUrl: 'blob:1' }),
}));

afterEach(() => {
  window._msgInputCom = null;
});

const editor = () => {
  const insertImgs = vi.fn();
  Object.assign(window, { _msgInputCom: { insertImgs } });
  return insertImgs;
};

test('a picture never gets into the conversation that is opened while it is looked at', async () => {
  const picture = new File(['a'], 'a.png');
  const meant = editor();
  await insertImgs2MsgIpt([picture]);
  expect(meant).toHaveBeenCalledOnce();
  const isTaken = insertImgs2MsgIpt([picture]);
  const next = editor();
  expect(await isTaken).toBe(true);
  expect([meant, next].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
});
