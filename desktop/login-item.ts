import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { zh_CN as chinese } from '../package.json';
import { folderOf } from './folders';
import { instanceName } from './single-instance';

/** What the desktops of Linux start when their user logs in. Each client with folders of its own has an entry. */
const place = () => join(folderOf('appData'), 'autostart', `${instanceName()}.desktop`);

/** One argument of a command, as such entries write it: like a shell's, and escaped as all their values are. */
const quote = (argument: string): string =>
  `"${argument.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`.replaceAll('\\', '\\\\');

export const entryFor = (command: string[]): string => `[Desktop Entry]
Type=Application
Name=${chinese.CFBundleDisplayName}
Exec=${command.map(quote).join(' ')}
Terminal=false
`;

/** The running program, with the switches that it was started with. */
function ownCommand(): string[] {
  const [program = '', script = '', ...args] = process.argv;
  const { PELLIN_BROWSER: browser } = process.env;
  return [
    ...(browser ? ['env', `PELLIN_BROWSER=${browser}`] : []),
    program,
    ...process.execArgv,
    script,
    ...args.filter((arg) => arg.startsWith('--')),
  ];
}

/** Lets the system start this client at its user's login, or not any more. */
export function setOpenAtLogin(isWanted: boolean): void {
  if (process.platform !== 'linux') return;
  try {
    if (isWanted) {
      mkdirSync(dirname(place()), { recursive: true });
      writeFileSync(place(), entryFor(ownCommand()));
    } else rmSync(place(), { force: true });
  } catch (error) {
    // The failure isn't returned: the host reads the state afterwards.
    console.warn('The system’s list of programs to start could not be changed:', error);
  }
}

/** Reads what the system will do. Users can also switch the entry off in its settings. */
export function opensAtLogin(): boolean {
  if (process.platform !== 'linux') return false;
  try {
    return !/^(Hidden=true|X-GNOME-Autostart-enabled=false)$/m.test(readFileSync(place(), 'utf8'));
  } catch {
    return false;
  }
}
