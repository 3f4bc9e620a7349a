import { type Delivered, deliver, readBy } from '../delivery';
import { respond } from '../domains/calls';
import { wordsIn } from '../hits';
import type { Hub } from '../hub';
import { body, senderOf, TEXT, textItem } from '../world/body';
import {
  type Conversation,
  GROUP,
  inGroup,
  type Message,
  SINGLE,
  singleWith,
  TIPS,
} from '../world/messages';
import { SAMPLE } from '../world/sample';
import { ACCEPTED, noticesOf } from '../world/strong-notices';
import type { User, World } from '../world/world';
import { answersTo } from './answers';
import { OPENERS } from './openers';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

const READ_AT_ONCE = 20;

const FIRST_OPENER = 45 * SECOND;
/** Between two messages that nobody asked for: calm enough to work beside. */
const OPENERS_EVERY = [6 * MINUTE, 14 * MINUTE] as const;

const between = ([low, high]: readonly [number, number]) => low + Math.random() * (high - low);
const oneOf = <Value>(values: readonly Value[]) =>
  values[Math.floor(Math.random() * values.length)];

/** Chinese letters take longer to type than Latin ones. */
const typing = (text: string) =>
  [...text].reduce((sum, letter) => sum + (letter > '\u2fff' ? 170 : 55), 500);

interface Place {
  world: World;
  hub: Hub;
}

/**
 * People whom nobody plays: they read what somebody writes to them, think, type and answer, and now and then
 * begin a conversation themselves. Whoever has logged in speaks for himself from then on, also when he is away.
 */
export class Colleagues {
  readonly #timers = new Set<NodeJS.Timeout>();
  /**
   * The timers of colleagues who are about to answer, by conversation. Another message starts the
   * timer anew.
   */
  readonly #thinking = new Map<string, NodeJS.Timeout>();

  /** `pace` stretches all times: 1 is that of people. */
  constructor(
    private readonly place: Place,
    private readonly pace: number,
  ) {
    this.#later(FIRST_OPENER, () => this.#open());
  }

  close(): void {
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers.clear();
  }

  hear({ conversation, message }: Delivered): void {
    const isOnTheLine = this.place.hub.of(message.from).length > 0;
    if (message.type === TIPS || !isOnTheLine) return;
    for (const user of this.#asked(conversation, message)) {
      const key = `${user.uid}:${conversation.kind}:${conversation.ids}`;
      const waiting = this.#thinking.get(key);
      if (waiting) this.#forget(waiting);
      const look = user.isBot ? 300 : between([900, 3500]);
      const timer = this.#later(look, () => {
        this.#thinking.delete(key);
        this.#answer(conversation, message, user);
      });
      this.#thinking.set(key, timer);
    }
  }

  #answer(conversation: Conversation, message: Message, user: User): void {
    const { world, hub } = this.place;
    if (hub.hasSeen(user.uid)) return;
    const newest = conversation.messages.slice(-READ_AT_ONCE);
    readBy(
      this.place,
      conversation,
      user.uid,
      newest.map(({ id }) => id),
    );
    const notice = [...noticesOf(world).values()].find((one) => one.message === message);
    if (notice?.answers.has(user.uid)) respond({ ...this.place, me: user }, notice, ACCEPTED);
    const fitting = answersTo({
      type: message.type,
      words: wordsIn(message),
      answerer: user.name,
      isBot: user.isBot,
    });
    this.#say(conversation, user, oneOf(fitting) ?? []);
  }

  /**
   * Who answers a message: in a chat of two the other person, in a group those who are mentioned,
   * or else somebody at random.
   */
  #asked(conversation: Conversation, message: Message): User[] {
    const { world, hub } = this.place;
    const away = message.audience
      .flatMap((uid) => world.users.get(uid) ?? [])
      .filter((user) => !hub.hasSeen(user.uid) && !user.disabled);
    if (conversation.kind === SINGLE) return away;
    if (conversation.kind !== GROUP) return [];
    const named = away.filter(({ uid }) => message.mentions.includes(uid));
    if (named.length > 0) return named;
    const isForAll = message.mentions.length > 0;
    const some = isForAll || Math.random() < 0.6 ? oneOf(away) : undefined;
    return some ? [some] : [];
  }

  #say(conversation: Conversation, user: User, [text, ...rest]: string[]): void {
    if (text === undefined) return;
    this.#later(user.isBot ? 400 : typing(text), () => {
      const { world, hub } = this.place;
      if (hub.hasSeen(user.uid)) return;
      const written = body(TEXT, [textItem(text)], senderOf(user), world.now());
      deliver(this.place, conversation, { from: user.uid, type: TEXT, body: written });
      this.#say(conversation, user, rest);
    });
  }

  /**
   * Colleagues begin conversations, but only while the newcomer is logged in. Each does it once,
   * even if the server is started again.
   */
  #open(): void {
    const { world, hub } = this.place;
    const isThere = hub.of(SAMPLE.uid).length > 0;
    for (const { account, group, says } of isThere ? OPENERS : []) {
      const user = [...world.users.values()].find((one) => one.account === account);
      if (!user || hub.hasSeen(user.uid)) continue;
      const talk = group ? inGroup(world, group) : singleWith(world, user.uid, SAMPLE.uid);
      const isSaid = (message: Message) =>
        message.from === user.uid && wordsIn(message) === says[0];
      if (talk.messages.some(isSaid)) continue;
      this.#say(talk, user, says);
      break;
    }
    this.#later(isThere ? between(OPENERS_EVERY) : FIRST_OPENER, () => this.#open());
  }

  #later(ms: number, act: () => void): NodeJS.Timeout {
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      act();
    }, ms * this.pace).unref();
    this.#timers.add(timer);
    return timer;
  }

  #forget(timer: NodeJS.Timeout): void {
    clearTimeout(timer);
    this.#timers.delete(timer);
  }
}
