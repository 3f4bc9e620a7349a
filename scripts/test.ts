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
// `noScreen` is read before the tests run, since that may install what they need.
if (noScreen) console.log(`Without the tests on a screen: ${noScreen}`);
for (const [program, ...args] of STEPS) {
  const { status } = spawnSync('npx', ['--no-install', program ?? '', ...args], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}
