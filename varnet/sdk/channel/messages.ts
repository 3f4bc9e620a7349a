import { type Rec, record, text } from '../../shared/values/read';

export const MESSAGE_TYPE = 'application/x-postmate-v1+json';

const KINDS = ['handshake', 'handshake-reply', 'call', 'emit'] as const;

/** What goes between the page and an app: the format of Postmate's first version. */
export interface ChannelMessage extends Rec {
  postmate: (typeof KINDS)[number];
  type: typeof MESSAGE_TYPE;
}

export const isChannelMessage = (value: unknown): value is ChannelMessage => {
  const { type, postmate } = record(value);
  return type === MESSAGE_TYPE && KINDS.some((kind) => kind === postmate);
};

export const handshake: ChannelMessage = { postmate: 'handshake', type: MESSAGE_TYPE };

export const callOf = (property: string, data: unknown): ChannelMessage => ({
  postmate: 'call',
  type: MESSAGE_TYPE,
  property,
  data,
});

/** What an app tells, under the name of the handler that is meant; nothing for other messages. */
export function emitted(message: ChannelMessage): { name: string; data: unknown } | undefined {
  const { name, data } = record(message.value);
  const handler = text(name);
  return message.postmate === 'emit' && handler !== undefined ? { name: handler, data } : undefined;
}
