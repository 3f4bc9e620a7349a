import { spawn } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { zh_CN as chinese } from '../package.json';
import { powerMonitor, powerSaveBlocker } from './power';

const name = chinese.CFBundleDisplayName;

/**
 * What keeps the machine awake, though not its screen, for as long as another program runs. Each desktop listens to
 * its own alone.
 */
const HOLDERS: [desktop: RegExp, ...command: string[]][] = [
  [/gnome/i, 'gnome-session-inhibit', '--inhibit', 'suspend', '--reason', name],
  [/kde/i, 'kde-inhibit', '--power'],
  [/^/, 'systemd-inhibit', '--what=idle', `--who=${name}`, `--why=${name}`],
  [/^/, 'caffeinate', '-i'],
];

/** Answers how to let it sleep again. */
function keepAwake(): () => void {
  const desktop = process.env.XDG_CURRENT_DESKTOP ?? '';
  const commands = HOLDERS.filter(([kind]) => kind.test(desktop)).map(([, ...command]) => command);
  let release = () => {};
  const tryNext = (): void => {
    const [program, ...args] = commands.shift() ?? [];
    if (!program) return;
    // It ends when its input closes, which happens however this process ends.
    const child = spawn(program, [...args, 'cat'], { stdio: ['pipe', 'ignore', 'ignore'] });
    child.on('error', tryNext);
    release = () => {
      commands.length = 0;
      child.stdin.end();
    };
  };
  tryNext();
  return () => release();
}

const SUPPLIES = '/sys/class/power_supply';
const LOOK_MS = 30_000;

function read(supply: string, field: string): string {
  try {
    return readFileSync(join(SUPPLIES, supply, field), 'utf8').trim();
  } catch {
    return '';
  }
}

/** A mouse has a battery, too. */
const isDischarging = (supply: string): boolean =>
  read(supply, 'type') === 'Battery' &&
  read(supply, 'status') === 'Discharging' &&
  read(supply, 'scope') !== 'Device';

function lookAtPower(): void {
  let isOnBattery = false;
  try {
    isOnBattery = readdirSync(SUPPLIES).some(isDischarging);
  } catch {
    // Other systems keep this elsewhere.
  }
  if (isOnBattery === powerMonitor.isOnBatteryPower()) return;
  powerMonitor.report(isOnBattery ? 'on-battery' : 'on-ac');
}

export function followPower(): void {
  lookAtPower();
  setInterval(lookAtPower, LOOK_MS).unref();
  powerSaveBlocker.holdBy(keepAwake);
}
