import { availableParallelism } from 'node:os';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { defineConfig } from 'vitest/config';

/** The host imports Electron by its name; tests run it on the layer that stands in for it. */
const electron = fileURLToPath(new URL('./desktop/index.ts', import.meta.url));

const server = fileURLToPath(new URL('./server/', import.meta.url));

/** Tests of pages may start the server beside the page: it finds its own files as it does in Node. */
const serverFiles = {
  name: 'server-files',
  enforce: 'pre' as const,
  transform: (code: string, id: string) =>
    id.startsWith(server)
      ? code.replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href))
      : undefined,
};

/**
 * Only what hangs should fail, also on a machine that has much else to do: there the first test of a file,
 * which loads what it tests, takes a minute.
 */
const patience = {
  expect: { poll: { timeout: 30_000 } },
  testTimeout: 300_000,
  hookTimeout: 120_000,
};

export default defineConfig({
  test: {
    reporters: ['default', './scripts/closing-line.ts'],
    silent: 'passed-only',
    globalSetup: './scripts/own-folders.ts',
    projects: [
      {
        // The bundle of qs, because the contexts of the test files can't load its parts.
        resolve: { alias: { electron, qs: 'qs/dist/qs.js' } },
        plugins: [serverFiles],
        test: {
          name: 'unit',
          include: ['**/*.test.{ts,tsx}'],
          exclude: ['**/node_modules/**', 'out/**', 'test/**'],
          // A context for each file in place of a process: jsdom and the packages load once.
          pool: 'vmForks',
          // A single worker would get all files at once, in one context.
          maxWorkers: Math.max(2, availableParallelism() - 1),
          setupFiles: ['./scripts/one-realm.ts', './scripts/patience.ts'],
          ...patience,
        },
      },
      {
        test: {
          name: 'e2e',
          include: ['test/**/*.test.ts'],
          setupFiles: ['./scripts/patience.ts', './test/tools/after-failure.ts'],
          ...patience,
          maxWorkers: '50%',
          // Projects of different width can't share a group.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
