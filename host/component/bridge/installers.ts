import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { displayName, getAppPath, installUpdatePath } from '../../config';
import { system } from '../../system';
import { checkPublisher, type PackageCheck } from '../util/publisher';
import { fields, text } from '../util/read';
import { readProgram, runToEnd } from '../util/run-program';
import { operations, type Sent } from './operations';

const LINTRA_AGENT = '/Library/Application Support/Lintra/slc_env_agent';

/** Updates of the client, the connector Lintra, and the programs that come with the client. */
export function installerOperations(check: PackageCheck = checkPublisher) {
  let _isArm: boolean | undefined;

  return operations({
    getAppsPath: (data: Sent<string>): string => getAppPath(text(data)),

    /** Runs only what carries our publisher's signature. The installer ends this client itself. */
    async installUpdate(data: Sent<{ archive_path: string }>): Promise<string> {
      const archive = text(fields(data).archive_path);
      const refusal = await check(archive);
      if (refusal) return refusal;
      if (system.isWindows) return runToEnd(archive, ['-STYLE=update']);
      const options = JSON.stringify({ ...fields(data), installation_path: getInstallPath() });
      return runToEnd('open', [installUpdatePath, '--args', `-arg=${options}`]);
    },

    /** On Windows the connector's own pages install it. */
    hasLintra: (): boolean => system.isWindows || existsSync(LINTRA_AGENT),

    async installLintra(data: Sent<{ pkgPath: string }>): Promise<0 | string> {
      const archive_path = text(fields(data).pkgPath);
      const refusal = await check(archive_path);
      if (refusal) return refusal;
      const installer = join(installUpdatePath, 'Contents/MacOS', displayName);
      const answer = await runToEnd(installer, [`-arg=${JSON.stringify({ archive_path })}`]);
      return answer === 'ok' ? 0 : answer;
    },

    /** Apple silicon, also when the client runs translated there. */
    async isArm(): Promise<boolean> {
      _isArm ??= system.isMac && (await hasTranslation());
      return _isArm;
    },
  });
}

async function hasTranslation(): Promise<boolean> {
  const { code, text: output } = await readProgram('sysctl', ['sysctl.proc_translated']).catch(
    () => ({ code: -1, text: '' }),
  );
  return code === 0 && /^sysctl\.proc_translated: [01]$/.test(output.trim());
}

/** The running application's bundle: of the folders that end in ".app" the one with our name. */
export function getInstallPath(executable = app.getPath('exe'), name = app.getName()): string {
  const bundle = `/${name}.app`;
  const at = executable.indexOf(bundle);
  if (at > 0) return executable.slice(0, at + bundle.length);
  // At the top of the disk, or renamed by the user.
  return executable.match(/^.*?\.app/)?.[0] ?? executable;
}
