import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import type { Metafile } from 'esbuild';
import type { Built } from './bundle';
import { overrides } from './settings';

/** Says of a finished bundle what it was made from, so that the next build can leave it as it is. */
interface Receipt {
  recipe: string;
  /** File -> time of its last change. */
  inputs: Record<string, number>;
  built: Built;
}

const changedAt = (file: string): number => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** Finds and keeps the receipts of one source tree. */
export class Receipts {
  readonly #root: string;
  readonly #common: string;

  constructor(root: string) {
    this.#root = root;
    const tools = readdirSync(join(root, 'scripts/build')).map((name) => `scripts/build/${name}`);
    const common = createHash('sha256');
    for (const file of [...tools, 'look/icons.json', 'settings.json', 'package-lock.json']) {
      common.update(readFileSync(join(root, file)));
    }
    this.#common = common.digest('hex');
  }

  /** Benches set their environment after this was made. */
  #recipe(task: string): string {
    return this.#common + JSON.stringify(overrides()) + task;
  }

  /** What an earlier build made of the same script and files, if it is all still there. */
  find(to: string, task: string): Built | undefined {
    const file = this.#file(to);
    if (!existsSync(file) || !existsSync(`${to}.js`)) return undefined;
    const { recipe, inputs, built } = JSON.parse(readFileSync(file, 'utf8')) as Receipt;
    const isSame =
      recipe === this.#recipe(task) &&
      Object.entries(inputs).every(([path, time]) => changedAt(join(this.#root, path)) === time);
    return isSame ? built : undefined;
  }

  keep(to: string, task: string, { inputs }: Metafile, built: Built): void {
    const files = Object.keys(inputs).filter((path) => existsSync(join(this.#root, path)));
    const receipt: Receipt = {
      recipe: this.#recipe(task),
      inputs: Object.fromEntries(files.map((path) => [path, changedAt(join(this.#root, path))])),
      built,
    };
    const file = this.#file(to);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, JSON.stringify(receipt));
  }

  #file(to: string): string {
    return join(this.#root, 'out/.receipts', `${relative(join(this.#root, 'out'), to)}.json`);
  }
}
