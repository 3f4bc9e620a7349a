/** A person as tips and mentions name one: received with the short key `n`, written with `name`. */
export interface Person {
  uid?: string;
  name?: string;
  n?: string;
}

/** What the user can do to a message item's fields is up to each kind; readers check what they use. */
export type ItemFields = Record<string, unknown>;

/**
 * An item as it travels: one member, named by the kind, that holds the fields under short keys. Nobody knows
 * what others have written there.
 */
export type WireItem = Record<string, unknown>;

/** The same item for screens: flat, with long names, and the kind under `key`. */
export interface ClientItem extends ItemFields {
  key: string;
}

export interface MessageRoot {
  /** Type code, "0" to "19". Some senders write it as a number. */
  type?: string | number;
  ts?: number | string;
  g?: string;
  /** Seconds: when it was last edited. */
  mts?: number | string;
  /** Whether it is marked for the whole conversation, which is `action` "1", and by whom. */
  pin?: { action?: number | string; op_uid?: string };
  [field: string]: unknown;
}

export interface MessageSender {
  uid?: string;
  cid?: string;
  ouid?: string;
  /** Name, avatar id and device. */
  n?: string;
  a?: string;
  d?: string;
  /** "bot" for a robot. */
  t?: string;
  /** Of an application that writes. */
  appid?: string;
  [field: string]: unknown;
}

/** The message that a message answers. */
export interface MessageQuote {
  srvMsgId?: string;
  srvRootMsgId?: string;
  origtxt?: { v?: string };
  originJson?: string;
}

/** Who has answered a message with an emoji, whose name stands in brackets. */
export interface Reaction {
  emoji?: string;
  num?: number | string;
  users?: Person[];
}

/** The decoded body. A received one carries both forms of the items, one being sent only `client_dt`. */
export interface MessageBody {
  r?: MessageRoot;
  u?: MessageSender;
  user?: { uid?: string; name?: string; avatar?: string };
  dt?: WireItem[];
  client_dt?: (ClientItem | undefined)[];
  at?: Person[];
  client_at?: Person[];
  rf?: MessageQuote;
  reactions?: Reaction[];
  /** What an application has done with its message. */
  ba?: { app_id?: string; app_msg_status?: string };
  /** In the entry of the folded groups: the group that the message came from. */
  originSesName?: string;
  [member: string]: unknown;
}

/** What this client alone knows of a message. */
interface LocalMessageFields {
  sendLoading?: boolean;
  sendError?: boolean;
  uploadLoading?: boolean;
  uploadError?: boolean;
  /** Percent that has been sent, and read from the disk. */
  progressBar?: number;
  readProgress?: number;
  /** What is still to be uploaded. */
  file?: File | null;
  isImg?: boolean | null;
  /** The other person is no contact any more. */
  noFriends?: boolean;
  /** The user has seen it in the list. */
  isReadByUI?: boolean;
  /** Who has read it; a single time stamp when nobody has. */
  readUids?: (string | number)[];
  /** Where its file lies. */
  url?: string;
  fileError?: unknown;
  fileErrorTime?: unknown;
  fileErrorTimeout?: unknown;
  audio2txt?: { state?: string; text?: string };
  loadedIconUrl?: string;
  loadedPosterUrl?: string;
  posterUrl?: string;
}

export interface MessageRecord extends LocalMessageFields {
  clientId?: string;
  isCall?: unknown;
  fromId?: string;
  groupId?: string;
  modifyId?: string;
  modifyStatus?: string;
  msg: MessageBody;
  msgOrder?: string;
  userNumber?: string;
  readNumber?: string;
  /** Seconds. */
  time?: number | string;
  serverId?: string;
  toUid?: string;
  type: string;
}

/** What the composer keeps of the message that is being answered. */
export interface QuoteDraft {
  serverId?: string;
  srvRootMsgId?: string;
  origtxt?: string;
  originJson?: string;
}
