import { readFileSync } from 'node:fs';
import type { Plugin } from 'esbuild';
import { withoutEndSlashes } from '../settings';

/** What the environment sets in place of the settings, for the client of a local server. */
export const overrides = () => ({
  ...(process.env.PELLIN_SERVER && { server: process.env.PELLIN_SERVER }),
  ...(process.env.PELLIN_LANGUAGE && { language: process.env.PELLIN_LANGUAGE }),
  ...(process.env.PELLIN_LOGIN_VIEW && { firstLoginView: process.env.PELLIN_LOGIN_VIEW }),
});

export const settings: Plugin = {
  name: 'settings',
  setup(build) {
    build.onLoad({ filter: /[\\/]settings\.json$/ }, ({ path }) => {
      const all = JSON.parse(readFileSync(path, 'utf8')) as Record<string, unknown>;
      const contents = JSON.stringify(withoutEndSlashes({ ...all, ...overrides() }));
      return { contents, loader: 'json' };
    });
  },
};
