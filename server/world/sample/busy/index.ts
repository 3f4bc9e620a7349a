/*
 * Gives one account its groups, single chats, a long on-duty group and greetings from three apps.
 * The lines of all conversations are gathered in one list and told in a single call; keepings,
 * pins and mutes follow, when the inbox can be read. Times count back from the world's present.
 * One seeded Dice runs through everything, so an added or moved roll changes whatever is rolled
 * after it.
 */
import { inboxOf } from '../../inbox';
import { type Conversation, inGroup, singleWith, withApp } from '../../messages';
import type { User, World } from '../../world';
import { CALENDAR, COMPANY_NEWS, TASKS } from '../apps';
import { addKeepings } from '../keepings';
import type { Line } from '../talk/thread';
import { type Said, Teller } from '../telling';
import { BETWEEN_TWO, IN_GROUPS, onDuty } from './dialogues';
import { Dice } from './dice';
import { groupNames } from './names';
import { addGiant, addGroup } from './organisation';

type Told = Omit<Said, 'conversation'>;

const MINUTE = 60;
const DAY = 24 * 3600;
const SINGLES = 280;
const LONGEST = 5000;

/** Each letter of a dialogue is somebody; the lines follow one another within minutes. */
function act(dialogue: string[], cast: User[], end: number, dice: Dice): Told[] {
  // Sets aside 180 seconds a line while a step takes 170 at most, so the talk ends before its end
  // time: four lines start 720 seconds earlier and take up to 680.
  let time = end - dialogue.length * 3 * MINUTE;
  return dialogue.map((line) => {
    time += dice.between(20, 170);
    const speaker = cast[line.charCodeAt(0) - 65] ?? cast[0];
    return { time, line: [0, speaker?.account ?? '', line.slice(2)] };
  });
}

/** Newer conversations are more frequent than older ones, as in every list. */
const lastWord = (now: number, at: number, of: number) =>
  now - 20 * MINUTE - Math.floor((at / of) ** 2 * 50 * DAY);

/** Somebody at the heart of a large firm: hundreds of conversations, one of them thousands long. */
export function fillBusyAccount(world: World, passwordDigest: string): void {
  const now = world.now();
  const dice = new Dice(2027);
  const people = addGiant(world, passwordDigest, dice);
  const [me, ...others] = people;
  if (!me) return;
  const said: Said[] = [];
  // One after the other, so that neighbours in the list talk of different things.
  let turn = 0;
  const next = (dialogues: string[][]) => {
    turn += 1;
    return dialogues[turn % dialogues.length] ?? [];
  };
  const add = (conversation: Conversation, lines: Told[], unread = 0) => {
    for (const [at, one] of lines.entries()) {
      // Marks the last lines as unread: with 5000 lines and 120 unread, those from 4880 on; with
      // 0, none.
      const isNews = at >= lines.length - unread;
      said.push({ ...one, conversation, ...(isNews && { unreadBy: [me.uid] }) });
    }
  };

  const titles = dice.shuffle(groupNames());
  for (const [at, name] of titles.entries()) {
    // The set ignores people picked twice, so the loop below counts distinct members. It ends only
    // if there are enough others: up to 39 for a group of 40.
    const members = new Set([dice.pick(others), me]);
    const size = dice.between(5, 40);
    while (members.size < size) members.add(dice.pick(others));
    const group = addGroup(world, at + 1, name, [...members], now - 90 * DAY);
    const end = lastWord(now, at, titles.length);
    const lines = Array.from({ length: dice.between(1, 6) }, (_, back) => {
      const cast = Array.from({ length: 4 }, () => dice.pick([...members]));
      return act(next(IN_GROUPS), cast, end - back * dice.between(1, 4) * DAY, dice);
    });
    add(inGroup(world, group.id), lines.reverse().flat(), dice.once(4) ? dice.between(1, 3) : 0);
  }

  for (const [at, other] of others.slice(0, SINGLES).entries()) {
    const end = lastWord(now, at, SINGLES);
    const lines = Array.from({ length: dice.between(1, 5) }, (_, back) => {
      const cast = dice.once(2) ? [me, other] : [other, me];
      return act(next(BETWEEN_TWO), cast, end - back * dice.between(1, 5) * DAY, dice);
    });
    // Has to come before reverse, which turns the array around in place: here lines[0] is still
    // the newest dialogue. Only a chat in which the other person had the last word can be unread.
    const isNews = lines[0]?.at(-1)?.line[1] === other.account && dice.once(5);
    add(singleWith(world, me.uid, other.uid), lines.reverse().flat(), isNews ? 1 : 0);
  }

  const onCall = [me, ...others.slice(0, 11)];
  const watch = addGroup(world, 900, '核心系统值班', onCall, now - 90 * DAY);
  const lines = Array.from({ length: LONGEST }, (_, at): Told => {
    // The first line lies 85,000 minutes back, about 59 days and so within the group's 90; the
    // last lies 17 minutes back.
    const time = now - (LONGEST - at) * 17 * MINUTE;
    // Twenty of them are marked, more than one page shows.
    const then = at % 200 === 17 ? { marked: me.account } : {};
    return { time, line: [0, dice.pick(onCall).account, onDuty(at, me.name), then] };
  });
  add(inGroup(world, watch.id), lines, 120);

  for (const app of [CALENDAR, COMPANY_NEWS, TASKS]) {
    const line: Line = [0, app, '欢迎使用，有新消息时会在这里提醒您。'];
    add(withApp(world, app, me.uid), [{ time: now - 60 * DAY, line }]);
  }
  new Teller(world).tellAll(said);

  addKeepings(world, me.uid, 40, 45);

  const inbox = inboxOf(world, me.uid);
  // Positions 5, 95, 185 are pinned and 3, 17, 31 muted, and so on; 185 would be both.
  for (const [at, entry] of inbox.entries.entries()) {
    if (at % 90 === 5) inbox.change(entry, { pinned: now - at * DAY });
    if (at % 14 === 3) inbox.change(entry, { muted: true });
  }
}
