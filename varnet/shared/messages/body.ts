import type {
  ClientItem,
  MessageBody,
  MessageQuote,
  MessageRoot,
  MessageSender,
  Person,
  Reaction,
} from '../types';
import { isRecord, type Rec, shortText, text } from '../values/read';
import { withoutLocalTip } from './local-tips';

/** What a value from outside is taken as. Nothing: it isn't what should stand there. */
type Take<Value> = (value: unknown) => Value | undefined;

/** How each field is taken that a record has by name. Its other fields may hold anything. */
type Fields<Shape> = {
  [Name in keyof Shape as string extends Name ? never : Name]-?: Take<
    Exclude<Shape[Name], undefined>
  >;
};

const isObject = (value: unknown): value is Rec => isRecord(value) && !Array.isArray(value);

/** Bodies come by the thousand, and nearly all are what they should be: only others are copied. */
function fields<Shape extends object>(known: Fields<Shape>): Take<Shape> {
  const takes = Object.entries<Take<unknown>>(known);
  return (value) => {
    if (!isObject(value)) return undefined;
    let taken = value;
    for (const [name, take] of takes) {
      const given = value[name];
      const part = given === undefined ? undefined : take(given);
      if (part === given) continue;
      if (taken === value) taken = { ...value };
      if (part === undefined) delete taken[name];
      else taken[name] = part;
    }
    // Each field that the type names has been looked at.
    return taken as Shape;
  };
}

/** What is no item of the list doesn't stand in it. */
const listOf =
  <Item>(take: Take<Item>): Take<Item[]> =>
  (value) => {
    if (!Array.isArray(value)) return undefined;
    const items = value.map(take);
    return items.every((item, at) => item !== undefined && item === value[at])
      ? value
      : items.filter((item) => item !== undefined);
  };

const code: Take<number | string> = (value) => (typeof value === 'number' ? value : text(value));

const isClientItem = (value: Rec): value is ClientItem => typeof value.key === 'string';

const clientItem: Take<ClientItem> = (value) => {
  if (!isObject(value)) return undefined;
  return isClientItem(value) ? value : { ...value, key: text(value.key) ?? '' };
};

const person = fields<Person>({ uid: text, name: text, n: text });

const body = fields<MessageBody>({
  r: fields<MessageRoot>({
    type: code,
    ts: code,
    g: text,
    mts: code,
    pin: fields({ action: code, op_uid: text }),
  }),
  u: fields<MessageSender>({
    uid: text,
    cid: text,
    ouid: text,
    n: shortText,
    a: text,
    d: shortText,
    t: shortText,
    appid: text,
  }),
  user: fields({ uid: text, name: shortText, avatar: text }),
  dt: listOf((item) => (isObject(item) ? item : undefined)),
  client_dt: listOf(clientItem),
  at: listOf(person),
  client_at: listOf(person),
  rf: fields<MessageQuote>({
    srvMsgId: text,
    srvRootMsgId: text,
    origtxt: fields({ v: text }),
    originJson: text,
  }),
  reactions: listOf(fields<Reaction>({ emoji: text, num: code, users: listOf(person) })),
  ba: fields({ app_id: text, app_msg_status: text }),
  originSesName: text,
});

/** A body that this client has stored, which may be a notice of its own. */
export const readOwnBody = (value: unknown): MessageBody => body(value) ?? {};

/**
 * The body of a message as somebody's client has written it, with what every message may have: each of these
 * fields is what it should be, or missing. Kinds of messages read their items themselves. What nobody knows stays,
 * since edits send it back.
 */
export const readBody = (value: unknown): MessageBody => withoutLocalTip(readOwnBody(value));

/** People whom a message names. */
export const readPeople = (value: unknown): Person[] => listOf(person)(value) ?? [];
