import { changing, reading } from './config';

const onGo = { host: 'web_go', json: true } as const;

export const actionMsg = changing<'message'>({
  path: 'v1/message/action',
  host: 'web_open',
  json: true,
});

// Strong notices: messages that demand an answer.
export const getCallListOffline = reading({ path: 'call/list/offline', ...onGo });
export const getCallListMissed = reading({ path: 'call/list/missed', ...onGo });
export const getCallList = reading<'call_id'>({ path: 'call/list', ...onGo });
export const responseCall = changing<'call_id' | 'content' | 'status'>({
  path: 'call/response',
  ...onGo,
});
export const createCall = changing<
  'call_id' | 'content' | 'conversation' | 'to_users' | 'sms_notice' | 'call_notice'
>({ path: 'call/create', ...onGo });

type Conversation = 'conversation_id' | 'conversation_type';

/** The server takes a list of messages. The screens name one. */
const oneMessage = {
  after: ({ message_ids }: { message_ids?: unknown }) => ({ message_ids: [message_ids].flat() }),
};

export const stickMessage = changing<Conversation | 'message_ids'>({
  path: 'gointerface/session/stickMessage',
  ...oneMessage,
});
export const cancelStickMessage = changing<Conversation | 'message_ids'>({
  path: 'gointerface/session/cancelStickMessage',
  ...oneMessage,
});
export const getStickMessage = reading<Conversation>({
  path: 'gointerface/session/getStickMessage',
});
export const getPinMsgs = reading<Conversation | 'from_ts' | 'size'>({
  path: 'gointerface/client/getPinMsg',
});

export const transFile2Korrin = changing<'fid' | 'fuid'>({ path: 'im/korrin/upload' });
