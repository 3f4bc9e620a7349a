// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { startStore } from '../../store/store.fake';
import type { FilesToSend } from './to-send';

/**
 * Hoisted because vi.mock factories are moved above the imports and would otherwise run before
 * this exists.
 */
const sendFileMessages = vi.hoisted(() => vi.fn(async (_file: File) => ({ err_code: '0' })));
vi.mock(import('../../send'), () => ({
  sendFileMessages,
  showNewest: () => {},
  sizeOf: async () => ({ width: 1, height: 1 }),
}));

/** The editor's room for pictures, and what is in it. */
const editor = vi.hoisted(() => ({ max: 9, held: [] as string[], look: async () => {} }));
// The rest of the module stays real, so isImgFile still judges by the name. The look hook lets a
// test act in the middle of the picture check.
vi.mock(import('../../../shared/shared-utils'), async (load) => ({
  ...(await load()),
  getImgFileInfo: async () => {
    await editor.look();
    return { width: 1, height: 1, blobUrl: 'blob:1' };
  },
}));
/**
 * Takes all or none: with max 2 and one held, two more are refused and held stays as it was.
 */
const insertImgs = (pictures: readonly { file: File }[]): boolean => {
  if (editor.held.length + pictures.length > editor.max) return false;
  editor.held.push(...pictures.map(({ file }) => file.name));
  return true;
};

const picture = (name: string) => new File([name], name, { type: 'image/png' });
const plan = new File(['plan'], 'plan.txt', { type: 'text/plain' });
const namesIn = (files: FilesToSend) => files.items.map(({ name }) => name);

/**
 * The session id on the window equals that of the FilesToSend, so its pictures reach the fake
 * insertImgs above.
 */
async function start(): Promise<FilesToSend> {
  await startStore();
  Object.assign(window, { _msgInputCom: { sessionId: '5', insertImgs, state: {} } });
  const { FilesToSend } = await import('./to-send');
  return new FilesToSend('5');
}

afterEach(() => {
  window._msgInputCom = null;
  clearPage();
});
beforeEach(() => {
  Object.assign(editor, { max: 9, held: [], look: async () => {} });
  sendFileMessages.mockClear();
});

test('a file that joins while pictures move to the editor goes on waiting', async () => {
  const files = await start();
  // Resets itself first, so that the plan joins just once. By then items is another array, so the
  // pictures already looked at aren't inserted; the next round finds a text file among them and
  // leaves both waiting.
  editor.look = async () => {
    editor.look = async () => {};
    files.add([plan]);
  };
  files.add([picture('a.png')]);
  expect(await files.prepare()).toBe(true);
  expect([namesIn(files), editor.held]).toEqual([['a.png', 'plan.txt'], []]);
  await files.send();
  expect(sendFileMessages.mock.calls.map(([{ name }]) => name)).toEqual(['a.png', 'plan.txt']);
  expect(namesIn(files)).toEqual([]);
});

test('pictures for which the message has no room can still be sent on their own', async () => {
  const files = await start();
  files.add([picture('a.png')]);
  // False doesn't mean a failure here: the picture went into the editor, and an empty list has
  // nothing to send.
  expect(await files.prepare()).toBe(false);
  expect([namesIn(files), editor.held]).toEqual([[], ['a.png']]);

  // One held and two more exceed 2, so the insertion is refused, the list counts as checked, and
  // prepare answers true with both still waiting.
  editor.max = 2;
  files.add(['b.png', 'c.png'].map(picture));
  expect(await files.prepare()).toBe(true);
  expect([namesIn(files), editor.held]).toEqual([['b.png', 'c.png'], ['a.png']]);
});
