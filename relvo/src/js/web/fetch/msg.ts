import { endpoint, reading } from './config';

const onGo = { host: 'web_go', json: true } as const;

export const actionMsg = endpoint<'message'>({
  path: 'v1/message/action',
  host: 'web_open',
  json: true,
});

// Strong notices: messages that demand an answer.
export const getCallListOffline = endpoint({ path: 'call/list/offline', ...onGo });
export const getCallListMissed = endpoint({ path: 'call/list/missed', ...onGo });
export const getCallList = endpoint<'call_id'>({ path: 'call/list', ...onGo });
export const responseCall = endpoint<'call_id' | 'content' | 'status'>({
  path: 'call/response',
  ...onGo,
});
export const createCall = endpoint<
  'call_id' | 'content' | 'conversation' | 'to_users' | 'sms_notice' | 'call_notice'
>({ path: 'call/create', ...onGo });

type Conversation = 'conversation_id' | 'conversation_type';

export const stickMessage = endpoint<Conversation | 'message_ids'>({
  path: 'gointerface/session/stickMessage',
});
export const cancelStickMessage = endpoint<Conversation | 'message_ids'>({
  path: 'gointerface/session/cancelStickMessage',
});
export const getStickMessage = reading<Conversation>({
  path: 'gointerface/session/getStickMessage',
});
export const getPinMsgs = reading<Conversation | 'from_ts' | 'size'>({
  path: 'gointerface/client/getPinMsg',
});

export const transFile2Korrin = endpoint<'fid' | 'fuid'>({ path: 'im/korrin/upload' });
