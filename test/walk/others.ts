/*
 * Lets logged-in colleagues act on the sample user's account through the test server, one randomly
 * drawn step at a time. `draw` takes an entry from a weighted table, and its function chooses the
 * people, groups and messages only when it runs. Choices are read straight from the server's
 * `world`, while changes go out as requests of a `Person`, so the server handles them like those
 * of a client. An instance has to come from `Others.come`, which logs the colleagues in first.
 */
import { SAMPLE } from '../../server/index';
import type { Fields, Person, TestServer } from '../../server/testing';
import { inboxOf } from '../../server/world/inbox';
import { favouritesOf } from '../../server/world/keepings';
import { pick } from '../tools/dice';

/**
 * Kinds, states and roles are compared as strings. A digit has its meaning only within its field:
 * '2' is a group as a kind, but an edit as a status.
 */
const SINGLE = '1';
const GROUP = '2';
const AS_SENT = '1';
const EDITED = '2';
const RECALLED = '3';
const OWNER = '104';

/** A conversation: with somebody, or of a group. */
export interface Place {
  id: string;
  type: typeof SINGLE | typeof GROUP;
  name: string;
}

/**
 * A user wins over a group of the same name. A name that neither has throws at once, before a walk
 * starts with a place that doesn't exist.
 */
export function placeOf({ world }: TestServer, name: string): Place {
  const user = [...world.users.values()].find((one) => one.name === name);
  const group = [...world.groups.values()].find((one) => one.name === name);
  const id = user?.uid ?? group?.id;
  if (!id) throw new Error(`The sample lacks ${name}`);
  return { id, type: user ? SINGLE : GROUP, name };
}

export type Step = [weight: number, name: string, run: () => Promise<unknown>];

/** Runs one step of a table: the heavier, the more often. */
export function draw(roll: () => number, steps: readonly Step[]): Step {
  // With the weights 4, 4, 2, 2, 2, 1, 2, 2 the sum is 19. A roll of 0.5 leaves 9.5, then 5.5, 1.5
  // and -0.5, so the third step is taken.
  let left = roll() * steps.reduce((sum, [weight]) => sum + weight, 0);
  const found = steps.find(([weight]) => {
    left -= weight;
    return left < 0;
  });
  // Reached if the roll is 1 or rounding leaves `left` at zero or above. The table must not be
  // empty, as the cast hides an undefined step.
  return found ?? (steps[0] as Step);
}

/** Colleagues who write to the user and change what he sees, each on a quick line of his own. */
export class Others {
  /**
   * Shared by message texts and group names, so that no number comes twice from one instance.
   */
  #count = 0;

  private constructor(
    private readonly server: TestServer,
    private readonly roll: () => number,
    private readonly people: readonly Person[],
    private readonly groups: readonly Place[],
  ) {}

  static async come(server: TestServer, roll: () => number, groups: readonly Place[]) {
    // They own the groups, or are among their friends.
    const people = await Promise.all(
      ['lisi', 'wangxiaoming', 'chenguoqiang'].map((account) => server.login(account)),
    );
    return new Others(server, roll, people, groups);
  }

  readonly steps: readonly Step[] = [
    [4, 'writes', () => this.#write(this.#somebody(), SAMPLE.uid)],
    [4, 'writes in a group', () => this.writeTo(pick(this.roll, this.groups))],
    [2, 'corrects a message', () => this.#change(EDITED)],
    [2, 'recalls a message', () => this.#change(RECALLED)],
    [2, 'reacts to a message', () => this.#react()],
    [1, 'reads', () => this.#read()],
    [2, 'renames a group', () => this.rename(pick(this.roll, this.groups))],
    [2, 'removes a member, or brings him back', () => this.move(pick(this.roll, this.groups))],
  ];

  /**
   * In a group the first colleague who is a member writes; in a single conversation it is the one
   * whom the place stands for, and the message goes to the user. If nobody fits, a random
   * colleague writes.
   */
  writeTo({ id, type }: Place): Promise<Fields> {
    const isGroup = type === GROUP;
    const members = this.server.world.groups.get(id)?.members;
    const from = this.people.find(({ uid }) => (isGroup ? members?.has(uid) : uid === id));
    return this.#write(from ?? this.#somebody(), isGroup ? id : SAMPLE.uid, isGroup);
  }

  /** Whether the user has read all that a conversation holds. */
  isRead({ id }: Place): boolean {
    // A conversation that the inbox lacks gives undefined, which counts as not read.
    return inboxOf(this.server.world, SAMPLE.uid).find(id)?.unread === 0;
  }

  /** Of the user. */
  countFavourites(): number {
    return favouritesOf(this.server.world, SAMPLE.uid).list.length;
  }

  #somebody(): Person {
    return pick(this.roll, this.people);
  }

  #text(): string {
    this.#count += 1;
    return `other ${this.#count}`;
  }

  #body({ uid, account }: Person, text: string): string {
    const name = this.server.world.users.get(uid)?.name ?? account;
    return JSON.stringify({
      dt: [{ txt: { v: text } }],
      r: { g: 'G', ts: 1, type: '1' },
      u: { uid, n: name },
    });
  }

  #write(from: Person, to: string, isGroup = false): Promise<Fields> {
    const message = { msg: this.#body(from, this.#text()), msg_type: '1', explicit_flag: '0' };
    return isGroup
      ? from.ask('10008', { to_group_id: to, ...message })
      : from.ask('10000', { to_uid: to, ...message });
  }

  /**
   * Undefined if none of the logged-in colleagues owns the group; `rename` and `move` then send
   * nothing.
   */
  #ownerOf({ id }: Place): Person | undefined {
    const members = this.server.world.groups.get(id)?.members;
    return this.people.find(({ uid }) => members?.get(uid)?.role === OWNER);
  }

  /** A recent text message that the user can see, and a colleague who can act on it. */
  #message(isOurs: boolean) {
    const found = [...this.server.world.conversations.values()].flatMap((conversation) => {
      const { kind, ids, messages } = conversation;
      // Colleagues address a single conversation by the user's uid, a group by its own id, which
      // stands first in `ids`.
      const place = kind === GROUP ? ids[0] : SAMPLE.uid;
      const isSeen = ids.includes(SAMPLE.uid) || this.groups.some(({ id }) => id === ids[0]);
      if (!isSeen) return [];
      return messages.slice(-5).flatMap((message) => {
        const isChangeable = message.status !== RECALLED && message.type === '1';
        // With `isOurs` the user's own messages drop out; without it, they alone stay.
        if (!isChangeable || (message.from === SAMPLE.uid) === isOurs) return [];
        // A colleague may only change what he has sent himself, but can react to or read what
        // reached him.
        const person = isOurs
          ? this.people.find(({ uid }) => uid === message.from)
          : this.people.find(({ uid }) => message.audience.includes(uid));
        return person ? [{ place, kind, message, person }] : [];
      });
    });
    return found.length > 0 ? pick(this.roll, found) : undefined;
  }

  /**
   * Does nothing as long as no message fits, which is no failure of the step. A recall carries a
   * fresh text too, so it also uses up a number.
   */
  async #change(status: typeof EDITED | typeof RECALLED): Promise<unknown> {
    const { place, kind, message, person } = this.#message(true) ?? {};
    if (!message || !person) return undefined;
    return person.ask('10017', {
      object_id: place,
      conv_type: kind,
      modify_msg_id: message.id,
      modify_msg_order: String(message.order),
      modify_status: status,
      modify_msg_type: '1',
      modify_msg_content: this.#body(person, this.#text()),
    });
  }

  async #react(): Promise<unknown> {
    const { place, kind, message, person } = this.#message(false) ?? {};
    if (!message || !person) return undefined;
    // A reaction goes by the same command as an edit; the status stays as sent, and the content
    // holds the emoji instead of a text.
    return person.ask('10017', {
      object_id: place,
      conv_type: kind,
      modify_msg_id: message.id,
      modify_msg_order: String(message.order),
      modify_status: AS_SENT,
      modify_msg_content: JSON.stringify({
        emojiAction: { action: '1', emoji: pick(this.roll, ['[赞]', '[OK]']), uid: person.uid },
      }),
    });
  }

  async #read(): Promise<unknown> {
    const { place, kind, message, person } = this.#message(false) ?? {};
    if (!message || !person) return undefined;
    return person.ask('10003', {
      from_id: place,
      conversation_type: kind,
      msg_read_list: [{ uid: SAMPLE.uid, srv_msg_id: message.id }],
    });
  }

  /** One that a group hasn’t had yet. */
  nextName(group: Place): string {
    // Builds on the name in `group`, not on the current one in the world, so suffixes don't pile
    // up: "A 3" is followed by "A 5", not "A 3 5".
    this.#count += 1;
    return `${group.name} ${this.#count}`;
  }

  /** Answers its new name. */
  async rename(group: Place): Promise<string> {
    const name = this.nextName(group);
    await this.#ownerOf(group)?.post('im/group/updateMemberGroupInfo', {
      group_id: group.id,
      name,
    });
    return name;
  }

  /** Takes a colleague out of a group, or back into it. */
  async move(group: Place): Promise<unknown> {
    const friend = [...this.server.world.users.values()].find(({ name }) => name === '吴婷');
    // Looked up anew at each call, so the direction follows from the present members and needs no
    // state here.
    const isIn = this.server.world.groups.get(group.id)?.members.has(friend?.uid ?? '');
    const path = isIn ? 'removeGroupMember' : 'addGroupMember';
    return this.#ownerOf(group)?.post(`im/group/${path}`, {
      group_id: group.id,
      members: [friend?.uid],
    });
  }
}
