import type { AppBridge } from '../types';
import { chat } from './chat';
import { contact } from './contact';
import { customContact } from './custom-contact';
import { navigation } from './navigation';
import { user } from './user';
import { util } from './util';

/** People, conversations, and small services of the client. */
export const biz = (app: AppBridge) => ({
  chat,
  contact,
  navigation,
  user: user(app),
  util: util(app),
  customContact,
});
