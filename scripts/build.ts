import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { settingsOrExit } from './settings';

/** A step of the build. Each lives in a file of its own under `build/` and runs beside the others. */
export type BuildStep = () => Promise<void>;

const folder = join(dirname(fileURLToPath(import.meta.url)), 'build');

/** Builds everything into `out`: one step per file of `scripts/build` whose default export is a step. */
export async function buildAll(): Promise<void> {
  settingsOrExit();
  const names = readdirSync(folder).filter((name) => name.endsWith('.step.ts'));
  const steps = await Promise.all(
    names.map(async (name) => {
      const module = (await import(pathToFileURL(join(folder, name)).href)) as {
        default: BuildStep;
      };
      return module.default;
    }),
  );
  await Promise.all(steps.map((step) => step()));
}

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) await buildAll();
