import { reading } from './config';

/** The cluster of interconnected organisations, as the server at `ip` knows it. */
export const getCollapse = reading<'ip'>({ path: 'cloud/cluster', address: ({ ip }) => ip });
