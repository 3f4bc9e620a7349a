import { endpoint } from './config';

/** The cluster of interconnected organisations, as the server at `ip` knows it. */
export const getCollapse = endpoint<'ip'>({ path: 'cloud/cluster', address: ({ ip }) => ip });
