import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { endpointOf, openEndpoints } from '../../../../server/domains';
import type { Endpoint } from './endpoints';

const SITES = readdirSync(new URL('../entry', import.meta.url))
  .map((file) => file.replace('.ts', ''))
  .filter((name) => !['fileUpload', 'util'].includes(name));

test.each(SITES)('the sample server answers every key of %s', async (site) => {
  const table: Record<string, Record<string, Endpoint>> = (await import(`../entry/${site}.ts`))
    .default;
  const paths = Object.values(table).flatMap((group) => Object.values(group).map(({ uri }) => uri));
  expect(paths.filter((path) => !endpointOf(path) && !(path in openEndpoints))).toEqual([]);
});
