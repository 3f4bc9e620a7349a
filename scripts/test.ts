import { spawnSync } from 'node:child_process';
import { noScreen } from '../test/tools/screen';
import { browserOrExit } from './browser';

/** Everything that has to hold before a change lands, in the order in which it fails fastest. */
const STEPS = [
  ['tsc', '--noEmit'],
  ['biome', 'check', '.'],
  ['tsx', 'scripts/build.ts'],
  ['vitest', 'run'],
];

process.env.PELLIN_BROWSER = browserOrExit();
// Asked here, so that what it installs is there before the tests run.
if (noScreen) console.log(`Without the tests on a screen: ${noScreen}`);
for (const [program, ...args] of STEPS) {
  const { status } = spawnSync('npx', ['--no-install', program ?? '', ...args], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}
