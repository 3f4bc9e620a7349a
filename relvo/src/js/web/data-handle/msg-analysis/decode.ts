import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { plainText } from '../../../util/plain-text';
import { records } from '../../../util/records';
import { msgType } from '../../const';
import { binIntJsonParse } from './bin-int-json-parse';
import type { ClientItem } from './encode-item';
import { atKeyRelation, dtKeyRelation, rKeyRelation, uKeyRelation } from './key-relation';
import { typeNum2Str } from './kinds';

/** A body with its content, root, sender and mentions under long names beside the short ones. */
export type DecodedBody = Rec & {
  client_dt: ClientItem[];
  root: Rec;
  user: Rec;
  client_at?: Rec[];
};

const person = (value: unknown): Rec => ({ name: '', uid: '', ...atKeyRelation.change(value) });

function decodeTips({ tip, type, content }: Rec): Rec {
  const { event, notify, sender, receiver, recallTime } = isRecord(content) ? content : {};
  return {
    tip,
    type,
    event,
    notify,
    sender: person(sender),
    receiver: records(receiver).map(person),
    ...(recallTime === undefined ? {} : { recallTime }),
  };
}

/** Mixed bodies, and those whose type is not that of their items, are read by their items. */
function decodeItem(entry: Rec, type: string): ClientItem {
  const named = typeNum2Str.get(type);
  const key = named && entry[named] ? named : (Object.keys(entry)[0] ?? '');
  const fields = isRecord(entry[key]) ? entry[key] : {};
  const item = key === 'tips' ? decodeTips(fields) : dtKeyRelation.change(fields);
  return Object.assign(item, { key });
}

function parse(text: string): unknown {
  const body = binIntJsonParse(text);
  // Cards of applications tell numbers from texts.
  if (isRecord(body) && isRecord(body.r) && body.r.type === msgType.ATTACHMENT) {
    const card = binIntJsonParse(text, false);
    if (isRecord(card)) body.dt = card.dt;
  }
  return body;
}

/** Reads a message body, as text or parsed, in place. What is no body comes back as it is. */
export function decode(text: unknown): unknown {
  const body = typeof text === 'string' ? parse(text) : text;
  if (!isRecord(body)) return text;
  const type = isRecord(body.r) ? plainText(body.r.type) : '';
  const decoded: DecodedBody = Object.assign(body, {
    client_dt: records(body.dt).map((item) => decodeItem(item, type)),
    root: rKeyRelation.change(body.r),
    user: uKeyRelation.change(body.u),
  });
  if (Array.isArray(body.at))
    decoded.client_at = records(body.at).map((at) => atKeyRelation.change(at));
  return decoded;
}
