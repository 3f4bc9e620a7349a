/*
 * Runs the choosers and the picture preview with a mocked open dialog, whose answer `userChooses`
 * sets up in advance. The files it names really exist, since the handlers look up their sizes.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { dialog } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { call, fakeApp } from './fakes';

const showOpenDialog = vi.spyOn(dialog, 'showOpenDialog');

let app = fakeApp();
beforeEach(() => {
  app = fakeApp();
});

/** The user chooses that many files, or turns away. */
function userChooses(count: number): string[] {
  const filePaths = Array.from({ length: count }, (_, index) => join(app.root, `${index}.png`));
  for (const path of filePaths) writeFileSync(path, 'four');
  showOpenDialog.mockResolvedValueOnce({ canceled: !count, filePaths });
  return filePaths;
}

// The limit is held between 1 and 9: a `max` of 20 gives 9, while -2 or none gives 1.
test.each([
  [{ max: 3, multiple: true }, 5, 3],
  [{ max: 20, multiple: true }, 12, 9],
  [{ max: 9, multiple: true }, 9, 9],
  [{ max: -2 }, 1, 1],
  [undefined, 1, 1],
])('with %j, of %i pictures the app gets %i', async (image, chosen, given) => {
  // In these rows more than one file is chosen exactly where `multiple` is true.
  const severalAllowed = chosen > 1;
  const paths = userChooses(chosen).slice(0, given);
  expect(await call(app, 'biz.util.chooseImage', { image })).toEqual({
    tempFilePaths: paths,
    tempFiles: paths.map((path) => ({ path, size: 4 })),
  });
  // Files beyond the limit must not become readable to the app.
  expect(app.handedPaths).toEqual(new Set(paths));
  const properties = [
    'openFile',
    'showHiddenFiles',
    ...(severalAllowed ? ['multiSelections'] : []),
  ];
  expect(showOpenDialog).toHaveBeenLastCalledWith(app.win, expect.objectContaining({ properties }));
  const notice = [['showAlert', { message: '最多只支持选9张' }]];
  expect(app.sendToWeb.mock.calls).toEqual(chosen > given ? notice : []);
});

test('one video, or none', async () => {
  const [path] = userChooses(1);
  expect(await call(app, 'biz.util.chooseVideo')).toEqual({ tempFilePath: path, size: 4 });
  // Turning away gives an empty list, which fails the call.
  userChooses(0);
  await expect(call(app, 'biz.util.chooseVideo')).rejects.toThrow('no select');
});

test('the main window shows pictures by addresses that it can read', async () => {
  expect(await call(app, 'biz.util.previewImage', { images: ['a', 7, 'b'], current: 'b' })).toBe(
    true,
  );
  // The call answers before the addresses are worked out, so the preview has to be waited for.
  await expect.poll(() => app.appSdk.previewImage.mock.calls).toHaveLength(1);
  expect(app.appSdk.previewImage).toHaveBeenCalledWith({
    images: ['outside:a', 'outside:b'],
    current: 'outside:b',
  });
});

test('an app that asks again while its user still looks gets nothing, and may ask afterwards', async () => {
  userChooses(1);
  // This runs up to the open dialog before it returns, so the app already counts as choosing when
  // the second call comes. That one is refused without using up the mocked answer.
  const first = call(app, 'biz.util.chooseImage');
  await expect(call(app, 'biz.util.chooseVideo')).rejects.toThrow('no select');
  await first;
  userChooses(1);
  await call(app, 'biz.util.chooseVideo');
});
