import type { OpenEndpoints, Visit } from '../handler';

/** What the client compares its version with; there is never a newer one here. */
const feed =
  (system: string) =>
  (_input: unknown, { addresses }: Visit) => ({
    client_ver: '6.13.6',
    homepage: `${addresses.http}/download/pellin-${system}`,
    buildTime: 0,
    description: '',
    enforce: false,
  });

export const openEndpoints: OpenEndpoints = {
  'fed/web_liveupdate/win6.json': feed('win'),
  'fed/web_liveupdate/mac6.json': feed('mac'),
};
