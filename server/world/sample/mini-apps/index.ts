import { readdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import JSZip from 'jszip';
import type { Visit } from '../../../handler';
import type { Fields } from '../../../wire/fields';
import type { App } from '../../apps';
import { HOME, userId } from '../logins';

const FOLDERS = fileURLToPath(new URL('.', import.meta.url));

/** The package of the same content has the same digest, whenever it is made. */
const date = new Date(Date.UTC(2027, 0, 1));

/**
 * Values that are only known at run time, by the placeholders that the apps' files have for them.
 */
const known = ({ addresses }: Visit) => ({
  '<web_open>': addresses.http,
  '<colleague>': userId(HOME, 2),
  '<another>': userId(HOME, 3),
});

async function zip(folder: string, visit: Visit): Promise<Buffer> {
  const archive = new JSZip();
  const root = join(FOLDERS, folder);
  const entries = await readdir(root, { recursive: true, withFileTypes: true });
  const paths = entries
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
  for (const path of paths.sort()) {
    let content = await readFile(path, 'utf8');
    for (const [name, value] of Object.entries(known(visit))) {
      content = content.replaceAll(name, value);
    }
    archive.file(relative(root, path).replaceAll('\\', '/'), content, {
      date,
      createFolders: false,
    });
  }
  return archive.generateAsync({ type: 'nodebuffer', compression: 'DEFLATE' });
}

/** The packages of a caller's address; made when they are first asked for. */
async function packageOf(folder: string, visit: Visit) {
  const { files } = visit.world;
  const { host } = new URL(visit.addresses.http);
  const fid = `package-${folder}-${host.replace(/\W/g, '-')}`;
  return (
    files.get(fid) ??
    files.addMade(fid, `${folder}.zip`, 'application/zip', await zip(folder, visit))
  );
}

/** Where a client finds the two packages that a mini-app is made of: all apps share the first. */
export async function packagesOf({ folder }: App, visit: Visit): Promise<Fields> {
  if (!folder) return {};
  const shared = await packageOf('shared', visit);
  const { fid, md5 } = await packageOf(folder, visit);
  return {
    package_fid: fid,
    md5,
    public_package_config: { fid: shared.fid, md5: shared.md5 },
  };
}
