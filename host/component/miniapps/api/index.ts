import { device } from './device';
import { dialogs } from './dialogs';
import { files, readFileSync } from './files';
import type { Handler, Handlers } from './handler';
import { media } from './media';
import { navigation } from './navigation';
import { network } from './network';
import { people } from './people';
import { share } from './share';
import { storage } from './storage';
import { unsupported } from './unsupported';

/** All that an app can ask of the client, in the order in which apps are told. */
const table: Handlers = {
  'biz.miniapp.initSync': () => ({ apiList: apiKeys.map((key) => ({ key })) }),
  'biz.file.readFileSync': readFileSync,
  ...storage,
  ...device,
  ...dialogs,
  ...navigation,
  ...media,
  ...files,
  ...network,
  ...people,
  ...share,
  ...unsupported,
};

const apiKeys = Object.keys(table);

/** What answers a key; nothing for one that isn't in the table itself. */
export const getApi = (key: string): Handler | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined;
