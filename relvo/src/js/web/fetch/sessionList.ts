import { endpoint } from './config';

/** Settings that are not given stay as they are. */
export const upSessionSetting = endpoint<'chat_id' | 'msg_setting' | 'sticky'>({
  path: 'im/session/update',
  before: { chat_id: '' },
});

export const syncSession = endpoint<'chat_id'>({
  path: 'im/session/info',
  before: { chat_id: '' },
});

export const botReport = endpoint<'bot_id'>({ path: 'im/bot/report', before: { bot_id: '' } });
