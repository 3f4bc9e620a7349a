import type { Like } from './like';

/** Start switches of the browser: what is set before "ready" counts, later changes wait for the next start. */
export class CommandLine implements Like<CommandLine, Electron.CommandLine> {
  readonly #switches = new Map<string, string>();

  /** Takes over the switches that the program was started with. */
  constructor(argv: string[] = []) {
    for (const [, name = '', value] of argv.map(
      (item) => /^--([^=]+)(?:=(.*))?$/s.exec(item) ?? [],
    )) {
      if (name) this.appendSwitch(name, value);
    }
  }

  appendSwitch(name: string, value = ''): void {
    this.#switches.set(name, value);
  }

  removeSwitch(name: string): void {
    this.#switches.delete(name);
  }

  toArguments(): string[] {
    return [...this.#switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`));
  }
}
