/*
 * Installs Debian packages through `apt-get`, without asking anything.
 */
import { type SpawnSyncOptions, spawnSync } from 'node:child_process';

/** Debian's packages may be installed by root alone. */
export const mayInstall = (): boolean =>
  process.getuid?.() === 0 && spawnSync('apt-get', ['--version'], { stdio: 'ignore' }).status === 0;

export function installPackages(names: string[]): void {
  // With no input and a noninteractive frontend, no question can hold up the run; only error
  // output is shown.
  const options: SpawnSyncOptions = {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  };
  spawnSync('apt-get', ['update', '-q'], options);
  spawnSync('apt-get', ['install', '-y', '-q', ...names], options);
}
