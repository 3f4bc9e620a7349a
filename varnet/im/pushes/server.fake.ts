import ondrel from 'ondrel';
import { vi } from 'vitest';
import type { Rec } from '../../shared/values/read';
import { answered } from '../store/store.fake';

type Listener = (push: Rec) => void;

/** Pushes of one kind. */
class Push {
  readonly #listeners = new Map<string, Listener>();
  on = (listener: Listener): string => {
    const key = String(this.#listeners.size + 1);
    this.#listeners.set(key, listener);
    return key;
  };
  off = (key: string): boolean => this.#listeners.delete(key);
  tell(push: Rec): void {
    for (const listener of this.#listeners.values()) listener(push);
  }
}

/** What a test says of a message apart from its text. */
export interface Written {
  type?: string;
  at?: string[];
  /** What the sender's client claims. */
  u?: Rec;
  /** What a tip says. */
  tips?: Rec;
}

const SOME_ID = 7_000_000_000_000_000_000n;

const isWithin = (id: unknown, { srv_msg_id_start: start, srv_msg_id_end: end }: Rec): boolean => {
  const value = BigInt(String(id));
  return (
    (!Number(start) || value >= BigInt(String(start))) &&
    (Number(end) <= 0 || value <= BigInt(String(end)))
  );
};

/** A server whose pulls a test can hold up or let fail. Group "9" and everybody else's conversations. */
export class FakeServer {
  readonly pulls: Rec[] = [];
  /** What the next pulls answer in place of messages. */
  readonly failures: Rec[] = [];
  readonly whenLoggedOn = vi.fn(async () => {});
  /** Runs before a pull is answered. */
  beforeAnswer: () => unknown = () => undefined;
  #count = 0;
  readonly #messages: { conversation: string; message: Rec }[] = [];
  readonly #pushes = { '1': new Push(), '2': new Push() };
  /** From the server itself and from apps. */
  readonly #notices = new Push();
  readonly read = new Push();
  readonly passed = new Push();

  /** Somebody writes. Ids grow as on the server, beyond what a number holds. */
  write(
    conversation: string,
    from: string,
    text = '',
    { type = ondrel.MESSAGE_TYPE_TEXT, at, u, tips }: Written = {},
  ) {
    this.#count += 1;
    const id = String(SOME_ID + BigInt(this.#count));
    const sender = { uid: from, n: `name of ${from}`, a: `avatar of ${from}`, ...u };
    const mentioned = at && { at: at.map((uid) => ({ uid })) };
    const message = {
      srv_msg_id: id,
      cli_msg_id: `c${this.#count}`,
      msg_order: String(this.#count),
      msg_time: '1000',
      from_uid: from,
      group_id: conversation === '9' ? '9' : '0',
      msg: { r: { type }, u: sender, dt: [tips ? { tips } : { txt: { v: text } }], ...mentioned },
    };
    this.#messages.push({ conversation, message });
    return id;
  }

  announce(conversation: string, id: string): void {
    const isGroup = conversation === '9';
    this.#pushes[isGroup ? '2' : '1'].tell({
      srv_msg_id: id,
      ...(isGroup ? { from_group_id: '9' } : { from_uid: conversation, to_uid: '1' }),
    });
  }

  /** Writes and announces. */
  send(...written: Parameters<FakeServer['write']>): string {
    const id = this.write(...written);
    this.announce(written[0], id);
    return id;
  }

  /** A notice of the server itself. */
  notify(protocol: string, content: Rec): void {
    this.#notices.tell({ from_app_id: '1', push_msg: { protocol, content } });
  }

  readonly pull = async (range: Rec): Promise<Rec> => {
    this.pulls.push(range);
    await this.beforeAnswer();
    const failure = this.failures.shift();
    if (failure) return failure;
    const asked = range.from_uid ?? range.group_id;
    const found = this.#messages
      .filter((one) => one.conversation === asked && isWithin(one.message.srv_msg_id, range))
      .map(({ message }) => ({ ...message }));
    const limit = Number(range.limit);
    return answered({
      msg_list: range.sync_type === 2 ? found.slice(-limit) : found.slice(0, limit),
    });
  };

  readonly io = {
    login: { whenLoggedOn: this.whenLoggedOn },
    single: {
      ToMsgNotice: this.#pushes[1],
      ToMsgReadStatusNotice: new Push(),
      GoSyncMsg: this.pull,
    },
    group: {
      ToMsgNotice: this.#pushes[2],
      ToOtherNotice: this.#notices,
      ToMsgReadStatusNotice: new Push(),
      GoSyncMsg: this.pull,
      GoSyncGroupMemberList: async () => answered({ members: [] }),
    },
    application: { ToMsgNotice: this.#notices, GoSyncMsg: this.pull },
    sessionList: { ToUpdateSessionRead: this.read, GoUpdateSession: async () => answered() },
    msg: { ToTransferNoticeArriving: this.passed },
  };
}
