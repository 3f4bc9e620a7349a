import os from 'node:os';

type SystemName = 'windows' | 'mac' | 'linux';

/** The operating system that the client believes to run on. */
interface System {
  name: SystemName;
  /** Release number as the system tells it: "6.1.7601" is Windows 7. */
  release: string;
  readonly isWindows: boolean;
  readonly isMac: boolean;
  readonly isLinux: boolean;
}

const NAMES: Record<string, SystemName> = { Windows_NT: 'windows', Darwin: 'mac' };

const own = (): [SystemName, string] => [NAMES[os.type()] ?? 'linux', os.release()];

const isName = (text: string | undefined): text is SystemName =>
  text === 'windows' || text === 'mac' || text === 'linux';

export const system: System = {
  name: 'linux',
  release: '',
  get isWindows() {
    return this.name === 'windows';
  },
  get isMac() {
    return this.name === 'mac';
  },
  get isLinux() {
    return this.name === 'linux';
  },
};

/**
 * Describes the system as a name with an optional release, "windows 6.1.7601", so that tests run each
 * system's branch anywhere. Without a description it is the real one.
 */
export function describeSystem(description = ''): void {
  const [name, release] = description.split(' ');
  const [ownName, ownRelease] = own();
  system.name = isName(name) ? name : ownName;
  system.release = release ?? (system.name === ownName ? ownRelease : '10.0.19045');
}

describeSystem(process.env.PELLIN_SYSTEM);
