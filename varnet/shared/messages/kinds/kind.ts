import { getText } from '../../lang';
import { nameOf, ownNameOf } from '../../records';
import type { ClientItem, MessageBody } from '../../types';
import { type Rec, record } from '../../values/read';

export interface SummaryOptions {
  msg: MessageBody;
  /** The conversation, or the entry that stands for folded ones. */
  id?: string;
  sessionType?: string;
  /** What the caller knows: the sender's name, and the current user's id. */
  userInfo?: { sendName?: string; uid?: string };
  /** Leave out whose name card it is. */
  hideCard?: boolean;
  /** Type names in brackets and in the user's language; else bare. */
  showTypePrefix?: boolean;
  /** Prefer what the current user calls the sender. */
  showAlias?: boolean;
  /** Whether summaries are compared: they must differ for messages with different content. */
  assimilate?: boolean;
}

/** A message with what its summary is made of at hand. */
export interface Subject<Content = unknown> extends SummaryOptions {
  /** Who says it, where several people write. */
  prefix: string;
  content: Content;
  /** A name for the kind; its text is looked up by the key. */
  typeName(name: string, key: string): string;
}

/** What the message menu offers for some kinds and not for others, by the names of its entries. */
export type MessageOffer =
  | 'copy'
  | 'forward'
  /** Also stands for dealing with the message later. */
  | 'quote'
  | 'collection'
  | 'forward2H5App'
  | 'quick'
  /** The message can be ticked, among others. */
  | 'multi'
  | 'recall'
  | 'reedit';

/** Offered unless something speaks against it. */
export const usual = ['forward', 'collection', 'multi', 'recall'] as const;

/** Of a mere line, which can't be ticked. */
export const ofLine = ['forward', 'collection', 'recall'] as const;

/** What a message is sent as. */
export interface Outgoing {
  messageType: string;
  /** What the composer gives for the type. */
  value: unknown;
}

/** What its receivers do to a message. */
export type Receipt = 'read' | 'accepted' | 'received';

/** All that the client knows of a kind of message, apart from how it looks and where it is written. */
export interface MessageKind<Content = unknown> {
  /** The code in the root of a body. */
  type: string;
  /** What stands in the message. */
  read(msg: MessageBody): Content;
  /** Whether there is enough content for a bubble. Otherwise only the summary is shown. */
  isFilled?(content: Content): boolean;
  /** One line that tells what the message says. */
  summary(subject: Subject<Content>): string;
  /** Makes the items from the composer's value. Null: nobody can send the kind. */
  build: ((value: unknown) => ClientItem | ClientItem[]) | null;
  offers: readonly MessageOffer[];
  /** It is a mere line of its conversation, where no menu opens on it. */
  hasNoMenu?: true;
  /** What it is called where a search can be narrowed down to it. Null: no search can. */
  filterTitle: (() => string) | null;
  /** What is sent to forward the message, if it isn't the first item as it is. */
  forwarded?(items: ClientItem[]): Outgoing;
  /** The message is a file, whose id its content has as `mid`. */
  isFile?: true;
  /** The picture viewer and the search for pictures find it. */
  hasPictures?: true;
  /** Similar ones fold even when the user wants only texts folded. */
  foldsAsText?: true;
  /** Where it isn't "read". */
  receipt?: Receipt;
}

/** What somebody is called in a summary, which others read too unless the remark is asked for. */
export const calledIn = ({ showAlias }: SummaryOptions, uid?: string, written?: string): string =>
  showAlias ? nameOf(uid, written) : ownNameOf(uid, written);

/** Who has written a message. */
export function writerOf(options: SummaryOptions): string {
  const { msg, userInfo } = options;
  const uid = msg.u?.uid || msg.u?.appid;
  return calledIn(options, uid, userInfo?.sendName || msg.u?.n || msg.user?.name);
}

export const lookUp = (key: string, fallback: string): string =>
  getText(`sessionPage.message.${key}`, fallback);

/** A summary that only names the kind. */
export const named =
  (name: string, key: string) =>
  ({ prefix, typeName }: Subject): string =>
    prefix + typeName(name, key);

/** An item that takes the named fields as they are; those that the value lacks stay away. */
export function copied(key: string, fields: Rec, names: string): ClientItem {
  const item: ClientItem = { key };
  for (const name of names.split(' ')) {
    if (fields[name] !== undefined) item[name] = fields[name];
  }
  return item;
}

export const copying = (key: string, names: string) => (value: unknown) =>
  copied(key, record(value), names);
