import { release, type } from 'node:os';

type SystemName = 'windows' | 'mac' | 'linux';

const names: Record<string, SystemName> = { Windows_NT: 'windows', Darwin: 'mac' };

/** The one place that says which system this is, so that tests can walk every system's branches. */
export const system = {
  name: names[type()] ?? 'linux',
  release: release(),
  get isWindows(): boolean {
    return this.name === 'windows';
  },
  get isMac(): boolean {
    return this.name === 'mac';
  },
};

/** Takes a name with an optional release, as "windows 6.1.7601"; anything else changes nothing. */
export function describeSystem(description = ''): void {
  const [name, release] = description.split(' ');
  if (name !== 'windows' && name !== 'mac' && name !== 'linux') return;
  system.name = name;
  if (release) system.release = release;
}

describeSystem(process.env.PELLIN_SYSTEM);
