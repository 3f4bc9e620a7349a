import known from 'mime-db';
import { words } from './language';

function endingsOf(wish: string): string[] {
  if (wish.startsWith('.')) return [wish.slice(1)];
  const isMeant = (type: string) =>
    wish.endsWith('/*') ? type.startsWith(wish.slice(0, -1)) : type === wish;
  return Object.entries(known).flatMap(([type, { extensions = [] }]) =>
    isMeant(type) ? extensions : [],
  );
}

/** What a file field accepts, as in ".pdf, image/*", for a chooser, where the user can still see all files. */
export function filtersFor(accept: string): Electron.FileFilter[] {
  const wishes = accept.toLowerCase().split(',');
  const endings = new Set(wishes.flatMap((wish) => endingsOf(wish.trim())));
  if (!endings.size) return [];
  const { fitting, all } = words().host.chooser;
  // Systems tell the case apart, and cameras write "JPG".
  const extensions = [...endings].flatMap((end) => [end, end.toUpperCase()]);
  return [
    { name: fitting, extensions },
    { name: all, extensions: ['*'] },
  ];
}
