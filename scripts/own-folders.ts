import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Tests find a home and a place for temporary files of their own, which go with the run. */
export default function makeFolders(): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'pellin-tests-'));
  for (const name of ['HOME', 'USERPROFILE', 'APPDATA', 'XDG_CONFIG_HOME', 'TMPDIR', 'TEMP']) {
    process.env[name] = folder;
  }
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
}
