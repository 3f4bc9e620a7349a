/*
 * Checks how the list of shareable sources is put together when the add-on and the system answer,
 * stay empty or fail. The screenshare module is mocked and the system's listing is faked, so each
 * test decides what both of them return.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { listSourcesBy } from 'desktop/desktop-capturer';
import { NativeImage } from 'desktop/native-image';
import { beforeEach, expect, test, vi } from 'vitest';
import { assetsPath } from '../../config';
import { getWindowSources, selectedWindowById } from '../screenshare';
import { screenSourceOperations } from './screen-sources';

vi.mock(import('../screenshare'));

const { getDesktopCapturerSources, selectedMinimizeWindowById } = screenSourceOperations();

// The fake system lists one source for each type it is asked for, so an id such as "window:0:0" in
// a result proves that the system was asked for windows.
beforeEach(() => {
  listSourcesBy(async ({ types }) =>
    types.map((type) => ({
      id: `${type}:0:0`,
      name: type,
      display_id: '',
      thumbnail: new NativeImage(),
      appIcon: null,
    })),
  );
});

test('the add-on’s windows take the place of the system’s', async () => {
  const picture = readFileSync(join(assetsPath, 'Badge_1.png'));
  const letter = { id: 'window:7:0', name: 'Letter', minimized: true, processName: 'office' };
  vi.mocked(getWindowSources).mockResolvedValue([{ ...letter, thumbnail: picture }]);
  const [screen, window, ...others] = await getDesktopCapturerSources();
  expect(screen).toMatchObject({ id: 'screen:0:0', thumbnail: { empty: true, url: '' } });
  expect(window).toMatchObject({
    ...letter,
    thumbnail: { empty: false },
    appIcon: { empty: true },
  });
  // One window from the add-on is enough to keep "window:0:0" out.
  expect(others).toEqual([]);

  const ids = async (options: object) =>
    (await getDesktopCapturerSources(options)).map(({ id }) => id);
  // The mock would still offer Letter here, so its absence shows that the option works.
  expect(await ids({ disableNtvAddon: true })).toEqual(['screen:0:0', 'window:0:0']);
  // A rejecting add-on counts as an empty one, and the system's windows return.
  vi.mocked(getWindowSources).mockRejectedValue(new Error('no such module'));
  expect(await ids({ types: ['window'] })).toEqual(['window:0:0']);
});

test('a failed listing leaves the picker what there is', async () => {
  vi.mocked(getWindowSources).mockResolvedValue([]);
  listSourcesBy(() => Promise.reject(new Error('not permitted')));
  expect(await getDesktopCapturerSources()).toEqual([]);
});

test('only a named window is restored', () => {
  expect(selectedMinimizeWindowById({})).toBe(false);
  expect(selectedMinimizeWindowById({ sourceId: 'window:7:0' })).toBeUndefined();
  // Two attempts, one call: the attempt without an id stops before the add-on.
  expect(vi.mocked(selectedWindowById).mock.calls).toEqual([['window:7:0']]);
});
