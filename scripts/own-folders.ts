import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ownCertificate } from '../server/wire/certificate';
import { removeFolder } from '../test/tools/remove-folder';

const root = dirname(dirname(fileURLToPath(import.meta.url)));

/**
 * Gives the tests a home folder and a temporary folder of their own, which are removed after the
 * run.
 */
export default async function makeFolders(): Promise<() => Promise<void>> {
  // The certificate is made here, since tests that run in a simulated page can't make it.
  await ownCertificate(join(root, '.data/server'));
  const folder = mkdtempSync(join(tmpdir(), 'pellin-tests-'));
  for (const name of ['HOME', 'USERPROFILE', 'APPDATA', 'XDG_CONFIG_HOME', 'TMPDIR', 'TEMP']) {
    process.env[name] = folder;
  }
  return () => removeFolder(folder);
}
