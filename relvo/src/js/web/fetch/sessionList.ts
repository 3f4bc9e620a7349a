import { changing, reading } from './config';

/** Settings that are not given stay as they are. */
export const upSessionSetting = changing<'chat_id' | 'msg_setting' | 'sticky'>({
  path: 'im/session/update',
  before: { chat_id: '' },
});

export const syncSession = reading<'chat_id'>({
  path: 'im/session/info',
  before: { chat_id: '' },
});

export const botReport = changing<'bot_id'>({ path: 'im/bot/report', before: { bot_id: '' } });
