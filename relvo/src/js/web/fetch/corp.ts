import { endpoint } from './config';

export const getConfig = endpoint<string>({ path: 'corpconfig/getcorpconfig' });
