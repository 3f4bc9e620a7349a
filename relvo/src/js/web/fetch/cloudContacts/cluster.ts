import { reading } from '../config';
import { search } from './search';

/** The organisations that the own one is connected to. */
export const getClusterList = reading<string>({ path: 'cloud/cluster' });

export const searchClusterList = search('cloud/cluster/list', { keyword: '', size: 5 });
