import { reading } from './config';

export const getConfig = reading<string>({ path: 'corpconfig/getcorpconfig' });
