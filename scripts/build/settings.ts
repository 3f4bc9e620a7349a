import { readFileSync } from 'node:fs';
import type { Plugin } from 'esbuild';

/** `PELLIN_SERVER` builds a client for another server than the settings name. */
export const settings: Plugin = {
  name: 'settings',
  setup(build) {
    build.onLoad({ filter: /[\\/]settings\.json$/ }, ({ path }) => {
      const server = process.env.PELLIN_SERVER;
      const all = JSON.parse(readFileSync(path, 'utf8')) as Record<string, unknown>;
      return { contents: JSON.stringify(server ? { ...all, server } : all), loader: 'json' };
    });
  },
};
