// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import type { PictureData } from './pictures';
import { FilesToSend } from './to-send';

const sendFileMessages = vi.hoisted(() => vi.fn(async (_file: File) => ({ err_code: '0' })));
vi.mock('../../send', () => ({ sendFileMessages, showNewest: () => {}, sizeOf: async () => ({}) }));

/** The editor's room for pictures, and what is in it. */
const editor = vi.hoisted(() => ({ max: 9, held: [] as string[], look: async () => {} }));
vi.mock('./pictures', () => ({
  getImgDataList: async (files: readonly File[]) => {
    await editor.look();
    return files.every(({ type }) => type === 'image/png') ? files.map((file) => ({ file })) : null;
  },
  insertPictures: async (pictures: readonly PictureData[]) => {
    if (editor.held.length + pictures.length > editor.max) return false;
    editor.held.push(...pictures.map(({ file }) => file.name));
    return true;
  },
}));

const picture = (name: string) => new File([name], name, { type: 'image/png' });
const plan = new File(['plan'], 'plan.txt', { type: 'text/plain' });
const namesIn = (files: FilesToSend) => files.items.map(({ name }) => name);

beforeEach(() => {
  Object.assign(editor, { max: 9, held: [], look: async () => {} });
  sendFileMessages.mockClear();
});

test('a file that joins while pictures move to the editor goes on waiting', async () => {
  const files = new FilesToSend('5');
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
  const files = new FilesToSend('5');
  files.add([picture('a.png')]);
  expect(await files.prepare()).toBe(false);
  expect([namesIn(files), editor.held]).toEqual([[], ['a.png']]);

  editor.max = 2;
  files.add(['b.png', 'c.png'].map(picture));
  expect(await files.prepare()).toBe(true);
  expect([namesIn(files), editor.held]).toEqual([['b.png', 'c.png'], ['a.png']]);
});
