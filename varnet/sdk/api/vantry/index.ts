import type { AppBridge } from '../types';
import { socket } from './socket';
import { util } from './util';

/** For apps that live in the navigation column: the server's notices, the connection, their badge. */
export const vantry = (app: AppBridge) => ({ socket: socket(app), util: util(app) });
