import type { AppBridge } from '../types';
import { device } from './device';
import { file } from './file';
import { group } from './group';
import { transport } from './transport';
import { user } from './user';
import { utility } from './utility';

/** Who the user is, the client's configuration, files, and notices that the server only passes on. */
export const zelvox = (app: AppBridge) => ({
  user,
  device: device(app),
  utility,
  transport: transport(app),
  file: file(app),
  group,
});
