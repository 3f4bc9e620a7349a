/*
 * Lets an app's user pick pictures or a video, and has the client show pictures. Both choosers go
 * through `choose`, which allows an app one dialog at a time, and then `handOver`, which puts the
 * chosen paths into `handedPaths`. That set is what later lets the app read files outside its own
 * folders.
 */
import { stat } from 'node:fs/promises';
import { app as client, dialog, type FileFilter } from 'electron';
import { clamp } from 'lodash-es';
import { fill } from '../../../../words/fill';
import { words } from '../../../language';
import { fields, text, texts } from '../../util/read';
import type { RunningMiniApp } from '../running';
import { notify } from './dialogs';
import type { Handlers } from './handler';
import { outside } from './turns';

const MOST_IMAGES = 9;

const kind = (name: string, ...extensions: string[]): FileFilter => ({ name, extensions });

interface Wish {
  title: string;
  filters: FileFilter[];
}

/**
 * Built anew for each dialog, so the labels are those that `words()` gives at that moment.
 */
function images(): Wish {
  const { choosePictures, allPictures, bitmaps, filesOf, icons } = words().miniApp;
  return {
    title: choosePictures,
    filters: [
      kind(allPictures, 'bmp', 'jpg', 'jpeg', 'gif', 'tif', 'tiff', 'png', 'ico'),
      kind(bitmaps, 'bmp'),
      kind(fill(filesOf, ['jpeg']), 'jpg', 'jpeg'),
      kind(fill(filesOf, ['gif']), 'gif'),
      kind(fill(filesOf, ['tif']), 'tif', 'tiff'),
      kind(fill(filesOf, ['png']), 'png'),
      kind(icons, 'ico'),
    ],
  };
}

function videos(): Wish {
  const { chooseVideo, allVideos, filesOf } = words().miniApp;
  const kinds = ['avi', 'mov', 'flv', 'wmv', 'mp4'];
  return {
    title: chooseVideo,
    filters: [
      kind(allVideos, 'mp4', 'avi', 'mov', 'flv', 'wmv'),
      ...kinds.map((end) => kind(fill(filesOf, [end]), end)),
    ],
  };
}

export const media: Handlers = {
  async 'biz.util.chooseImage'(data, app) {
    const { max, multiple } = fields(fields(data).image);
    // What isn't a number, and 0, becomes 1. So 2.9 gives 2, -2 gives 1 and 20 gives 9.
    const most = clamp(Math.floor(Number(max)) || 1, 1, MOST_IMAGES);
    const chosen = await choose(app, images(), multiple === true);
    // The notice doesn't hold up the answer: the app gets its pictures while the alert is still
    // open.
    if (chosen.length > most) notify(words().miniApp.tooMany, app);
    // Cutting the list before `handOver` keeps surplus files unreadable. The answers keep the
    // order of choice, and one file whose size can't be read fails the whole call.
    const tempFiles = await Promise.all(chosen.slice(0, most).map((path) => handOver(app, path)));
    return { tempFilePaths: tempFiles.map(({ path }) => path), tempFiles };
  },

  async 'biz.util.chooseVideo'(_data, app) {
    // `choose` throws on an empty choice, so the default only satisfies the type.
    const [chosen = ''] = await choose(app, videos(), false);
    const { path, size } = await handOver(app, chosen);
    return { tempFilePath: path, size };
  },

  'biz.util.previewImage'(data, app) {
    const { images, current } = fields(data);
    const shown = outside(app, async () => {
      const addresses = texts(images).map((image) => app.addressOutside(image));
      return app.appSdk.previewImage({
        images: await Promise.all(addresses),
        current: await app.addressOutside(text(current)),
      });
    });
    // The app has been told `true` by then, so a failure can only go to the log.
    shown.catch((error: unknown) => app.log('no preview', error));
    return true;
  },
};

/** Apps that show a chooser to their user right now. */
const choosing = new WeakSet<RunningMiniApp>();

/**
 * Lets the user choose files. The host goes on meanwhile, so `choosing` keeps the app from opening
 * a second chooser.
 */
async function choose(app: RunningMiniApp, wish: Wish, isSeveral: boolean): Promise<string[]> {
  const { win } = app;
  const nothing = new Error('no select');
  // This stands before the `try`: a refused second call must not reach `finally`, where it would
  // remove the mark of the chooser still open. Nothing is awaited between check and mark, so two
  // calls can't both pass.
  if (!win || win.isDestroyed() || choosing.has(app)) throw nothing;
  choosing.add(app);
  try {
    const { filePaths } = await dialog.showOpenDialog(win, {
      ...wish,
      defaultPath: client.getPath('desktop'),
      properties: [
        'openFile',
        'showHiddenFiles',
        ...(isSeveral ? ['multiSelections' as const] : []),
      ],
    });
    if (!filePaths.length) throw nothing;
    return filePaths;
  } finally {
    // Also needed when the dialog fails or the user turns away, or the app could not open a
    // chooser again in this run.
    choosing.delete(app);
  }
}

/** From now on the app may read this file. */
async function handOver(app: RunningMiniApp, path: string) {
  // The size comes first, so a file that has vanished fails here and is not added.
  const { size } = await stat(path);
  app.handedPaths.add(path);
  return { size, path };
}
