import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ownCertificate } from '../server/wire/certificate';
import { removeFolder } from '../test/tools/remove-folder';

const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Tests find a home and a place for temporary files of their own, which go with the run. */
export default async function makeFolders(): Promise<() => Promise<void>> {
  // Made here once: it can't be made inside the page that some tests pretend to be.
  await ownCertificate(join(root, '.data/server'));
  const folder = mkdtempSync(join(tmpdir(), 'pellin-tests-'));
  for (const name of ['HOME', 'USERPROFILE', 'APPDATA', 'XDG_CONFIG_HOME', 'TMPDIR', 'TEMP']) {
    process.env[name] = folder;
  }
  return () => removeFolder(folder);
}
