import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { isFolder, type Wish } from './chooser';
import type { Tab } from './engine/tab';
import { words } from './language';
import { type ChooserAnswer, type ChooserView, showChooser } from './page/chooser';
import { OVERLAY_STYLE } from './page/overlay-style';

/** From the outermost folder to this one. */
function way(folder: string): ChooserView['path'] {
  const above = dirname(folder);
  const own = { name: basename(folder) || folder, folder };
  return above === folder ? [own] : [...way(above), own];
}

async function list(folder: string, wish: Wish): Promise<ChooserView['entries']> {
  const ends = wish.filters.flatMap(({ extensions }) => extensions.map((end) => `.${end}`));
  const isMeant = (name: string) =>
    !ends.length || ends.includes('.*') || ends.some((end) => name.toLowerCase().endsWith(end));
  // What can't be read looks empty: the way back is on the screen.
  const names = await readdir(folder).catch(() => []);
  return names
    .filter((name) => wish.showsHidden || !name.startsWith('.'))
    .map((name) => ({ name, isFolder: isFolder(join(folder, name)) }))
    .filter((entry) => entry.isFolder || (wish.kind !== 'folder' && isMeant(entry.name)))
    .sort(
      (a, b) =>
        Number(b.isFolder) - Number(a.isFolder) ||
        a.name.localeCompare(b.name, 'zh', { numeric: true }),
    );
}

/** A file chooser of our own, drawn over the page, for systems that lend none. */
export async function askOwn(
  tab: Tab,
  wish: Wish,
  mayReplace: (name: string) => Promise<boolean>,
): Promise<string[]> {
  const { kind, title, action, isSeveral } = wish;
  let { folder, name } = wish;
  for (;;) {
    const entries = await list(folder, wish);
    const cancel = words().button.no;
    const path = way(folder);
    const view: ChooserView = { title, action, cancel, kind, isSeveral, path, entries, name };
    const call = `(${showChooser})(${JSON.stringify(view)}, ${JSON.stringify(OVERLAY_STYLE)})`;
    const { value } = await tab.runAside(`${call}.then(JSON.stringify)`);
    const answer: ChooserAnswer = JSON.parse(value);
    if (!answer) return [];
    if ('folder' in answer) {
      folder = answer.folder;
      continue;
    }
    if (!answer.names.length) return [folder];
    const places = answer.names.map((chosen) => join(folder, basename(chosen)));
    const [place = ''] = places;
    if (kind !== 'save' || !existsSync(place)) return places;
    name = basename(place);
    if (!isFolder(place) && (await mayReplace(name))) return places;
  }
}
