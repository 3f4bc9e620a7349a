/*
 * Turns the written lines of the sample into posted messages. A Teller sorts the lines of all
 * conversations by time and takes each through the same steps: find the sender, the mentions and
 * the quoted message, build the body, post it, and then change the posted message if it was edited
 * or recalled. Later lines quote earlier ones out of the conversation itself, so a line can only
 * be told once those before it are posted. Strong notices are also stored with their answers.
 */
import type { Fields } from '../../wire/fields';
import { body, QUOTE, recalled, STRONG_NOTICE, senderOf, TEXT, textItem } from '../body';
import type { User } from '../directory';
import { post } from '../inbox';
import { ALL_MEMBERS, type Conversation, type Message, peopleIn, TIPS } from '../messages';
import { ACCEPTED, noticesOf } from '../strong-notices';
import type { World } from '../world';
import { type Told, told } from './pieces';
import { quote } from './quote';
import type { Line } from './talk/thread';

/** Everybody who is named after an "@", the whole group included. */
function mentionsIn(
  text: string,
  world: World,
  conversation: Conversation,
): { uid: string; name: string }[] {
  // Spares the walk through the members for the many texts without a mention.
  if (!text.includes('@')) return [];
  const people = peopleIn(world, conversation).flatMap((uid) => world.users.get(uid) ?? []);
  const named = people.filter((user) => text.includes(`@${user.name}`));
  // The uid 0 stands for the whole group in the body; #tell swaps it for ALL_MEMBERS when posting.
  return text.includes('@所有人') ? [{ uid: '0', name: '所有人' }, ...named] : named;
}

/** Clients know a mention by the narrow space behind it. */
function markMentions(text: string, mentions: { name: string }[]): string {
  return mentions.reduce(
    (marked, { name }) => marked.replaceAll(`@${name} `, `@${name}\u2004`),
    text,
  );
}

/** A line in its place. */
export interface Said {
  conversation: Conversation;
  time: number;
  line: Line;
  /**
   * Uids, whereas the unreadBy of a line holds accounts; #tell joins the two.
   */
  unreadBy?: string[];
}

/** Tells the lines of a conversation to the world, each as its author would have sent it. */
export class Teller {
  readonly #users: Map<string, User>;

  constructor(private readonly world: World) {
    // Somebody who works for two organisations has two users with one account: the first one
    // counts.
    this.#users = new Map([...world.users.values()].reverse().map((user) => [user.account, user]));
  }

  /**
   * An arrow function, because it is handed on without its object, to map and to told, and would
   * lose this as a method. Throwing makes a misspelt account in the sample show up at once.
   */
  readonly user = (account: string): User => {
    const user = this.#users.get(account);
    if (!user) throw new Error(`Nobody has the account ${account}`);
    return user;
  };

  /** Ids rise with time, all conversations taken together. */
  tellAll(said: Said[]): void {
    // Sorts the caller's array in place. The sort is stable, so lines with equal times keep the
    // order in which they were given.
    for (const one of said.sort((left, right) => left.time - right.time)) this.#tell(one);
  }

  #tell({ conversation, time, line, unreadBy = [] }: Said): void {
    const { world } = this;
    const [, account, says, then = {}] = line;
    const sender = this.#sender(account);
    const at = typeof says === 'string' ? mentionsIn(says, world, conversation) : [];
    // Must come before post: at(-1) is then the newest message before this line, and not the line
    // itself. Counting back past the start gives undefined, and the line goes out without a quote.
    const quoted = then.quotes ? conversation.messages.at(-then.quotes) : undefined;
    // An old quote is a type of its own with the quoted message inside its item; a newer one keeps
    // its normal type and gets the quote as rf below.
    const { type, items, ba } =
      quoted && then.isOldQuote
        ? { type: QUOTE, items: [{ reference: { ...quote(quoted), txt: { v: says } } }] }
        : told(says, { world, user: this.user, time });
    const root = {
      ...(then.edited && { mts: time + 90 }),
      ...(then.marked && { pin: { action: '1', op_uid: this.user(then.marked).uid } }),
    };
    const written = body(
      type,
      type === TEXT && typeof says === 'string' ? [textItem(markMentions(says, at))] : items,
      sender,
      time,
      {
        at,
        root,
        ...(quoted && !then.isOldQuote && { rf: quote(quoted) }),
        ...(then.reactions && { reactions: this.#reactions(then.reactions) }),
        ...(ba && { ba }),
      },
    );
    const message = post(world, conversation, {
      from: sender.uid,
      type,
      body: written,
      time,
      explicitFlag: at.length > 0 ? 1 : 0,
      mentions: at.map(({ uid }) => (uid === '0' ? ALL_MEMBERS : uid)),
      unreadBy: [...unreadBy, ...(then.unreadBy ?? []).map((one) => this.user(one).uid)],
    });
    // The message is changed after posting. If a line were both edited and recalled, the recall
    // would win, since it sets the status last.
    if (then.edited) message.status = '2';
    if (then.recalled) {
      Object.assign(message, {
        status: '3',
        type: TIPS,
        body: recalled(written, sender, time + 20),
      });
    }
    if (type === STRONG_NOTICE) this.#keepNotice(conversation, message, account, { type, items });
  }

  /**
   * Applications are looked up first, so an application wins over a user with the same account.
   */
  #sender(account: string) {
    const app = this.world.apps.get(account);
    if (!app) return senderOf(this.user(account));
    return { uid: app.id, cid: '0', name: app.name, avatar: app.logo };
  }

  #reactions(given: Record<string, string[]>): Fields[] {
    return Object.entries(given).map(([emoji, accounts]) => ({
      emoji: `[${emoji}]`,
      num: accounts.length,
      users: accounts.map(this.user).map(({ uid, cid, name }) => ({ uid, cid, name })),
    }));
  }

  /**
   * Stores a notice with its answers, for the sender to look at. All receivers but the last have
   * accepted.
   */
  #keepNotice(
    conversation: Conversation,
    message: Message,
    account: string,
    { items: [item] }: Told,
  ): void {
    const { callId, receivers, txt } = (item as { call: Call }).call;
    // With three receivers, positions 0 and 1 are below 2 and have accepted, while position 2 has
    // not. A single receiver is also the last one, so nobody has accepted then.
    const answers = receivers.uids.map((uid, at): [string, string] => [
      uid,
      at < receivers.uids.length - 1 ? ACCEPTED : '',
    ]);
    noticesOf(this.world).set(callId, {
      id: callId,
      sender: this.user(account),
      content: txt.v,
      conversation,
      message,
      answers: new Map(answers),
    });
  }
}

/**
 * The part of a strong notice's item that #keepNotice reads. The cast there checks nothing, so
 * this must follow what told returns for that type.
 */
interface Call {
  callId: string;
  receivers: { uids: string[] };
  txt: { v: string };
}
