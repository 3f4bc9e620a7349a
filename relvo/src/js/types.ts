/** The shapes that every part of the library agrees on. */

/** A record from outside: nothing is known of its fields until somebody has read them. */
export type Rec = Record<string, unknown>;

/** What goes on the wire: a tree whose leaves are all texts. */
export type Plain = string | Blob | Plain[] | PlainRecord;
export type PlainRecord = { [key: string]: Plain };

/** A plain value that a caller gives for a field; it is sent as text. */
export type Leaf = string | number | boolean | null | undefined;

/** The envelope of every answer. Success is the text "0", never the number. */
export interface Envelope {
  err_code: string;
  err_msg: string;
  trans_id?: string;
}

/** What every `Go` method resolves with. */
export interface Result extends Rec {
  res: Envelope;
}

/** One request that the socket engine sends. */
export interface RequestOptions {
  /** Command number, which is also the name of the socket event. */
  key: string;
  data: Plain;
  /** Gets the shaped answer, also when it came after the time-out. */
  fn?: (answer: Rec) => void;
  /** Fields merged into the raw answer. */
  addData?: Rec;
  /**
   * Fields to move, as target path -> source path. Runs after the keys have been changed to snake
   * case.
   */
  shiftData?: Record<string, string>;
  fnData?: (answer: Rec) => unknown;
  /** Milliseconds; absent or 0 means a minute. */
  timeoutDelay?: number;
  /**
   * This request logs the link on: it is sent as soon as the link stands, and all others wait until
   * it has succeeded.
   */
  logsOn?: true;
  /** Doesn't wait for a link: the request is sent at once, or fails with "-3". */
  now?: true;
}

/** One push registration, bound to every socket that is opened later. */
export interface PushRegistration {
  key: string;
  /** Nearly every push is a record; only some events of the link itself carry a text or a number. */
  fn(push: unknown): void;
  addData?: Rec;
  shiftData?: Record<string, string>;
  /** Gets the library instance, too. */
  fnData?(push: unknown, io: object): unknown;
}

/** A command as requests use it: `interface` gives the record, built and ready to send. */
export interface RequestDescriptor<Data = Rec> {
  key: string;
  interface(data?: Data): PlainRecord;
}

/** A command as pushes use it. `condition` sees what `fnData` made of the push. */
export interface PushDescriptor {
  key?: string;
  condition?(push: Rec): unknown;
  fnData?(push: Rec, io: object): unknown;
  addData?: Rec;
  shiftData?: Record<string, string>;
}

/** One `To` member of a facade. */
export interface MonitorEntry {
  name: string;
  protocol?: PushDescriptor | PushDescriptor[];
  explain: string;
}

/** A call that can be given up: it then settles with the code "-9". */
export type CallHandle<T = Rec> = Promise<T> & { abort(reason?: string): void };
