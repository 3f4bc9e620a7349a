/*
 * Fills what a user has put aside: favourites, messages for later, quick replies and an alias. The
 * things kept are chosen from messages that the user can already read, so the history has to be
 * there first. Each list has its own counter, last, from which the ids come.
 */
import { FILE, IMAGE, LINK, TEXT } from '../body';
import { aliasesOf, favouriteFrom, favouritesOf, laterFrom, laterOf } from '../keepings';
import { type Found, readable } from '../reading';
import { configOf, stored } from '../user-config';
import type { World } from '../world';
import { HOME, SAMPLE, userId } from './logins';

/**
 * The newest favourite stands first, dated ten minutes after its message.
 */
function keep(world: World, uid: string, found: Found): void {
  const favourites = favouritesOf(world, uid);
  favourites.last += 1;
  const id = String(favourites.last);
  favourites.list.unshift(favouriteFrom(id, found, uid, found.message.time + 600));
}

function postpone(world: World, uid: string, found: Found, isDone: boolean): void {
  const later = laterOf(world, uid);
  later.last += 1;
  later.list.push(laterFrom(String(later.last), found, uid, isDone));
}

/** So many things that somebody has kept: favourites, and messages to come back to. */
export function addKeepings(world: World, uid: string, favourites: number, laters: number): void {
  // Own messages are left out, so only what others wrote is kept.
  const known = readable(world, uid).filter(({ message }) => message.from !== uid);
  const of = (...types: string[]) => known.filter(({ message }) => types.includes(message.type));
  const things = [...of(FILE, LINK, IMAGE).slice(0, 4), ...of(TEXT)];
  // Up to four files, links or images come first, then texts. Since keep puts each at the front,
  // going backwards leaves the first of things on top.
  for (const found of things.slice(0, favourites).reverse()) keep(world, uid, found);
  // Starts from the third text; with laters 3 it takes those at 2, 3 and 4. Fewer texts simply
  // give a shorter list.
  const open = of(TEXT).slice(2, 2 + laters);
  // The first, fourth and so on count as done: with three, one is done and two are open.
  for (const [at, found] of open.reverse().entries()) postpone(world, uid, found, at % 3 === 0);
}

const QUICK_REPLIES = {
  classifys: [
    {
      classify_id: '1',
      classify_name: '默认分组',
      replys: [
        { id: '1', txt: '您好，已收到，我们会在一个工作日内回复。', type: 1 },
        { id: '2', txt: '会议室改到 302，其余不变。', type: 1 },
      ],
    },
    {
      classify_id: '2',
      classify_name: 'Partners',
      replys: [
        { id: '3', txt: 'Thank you! I will come back to you before the end of the day.', type: 1 },
      ],
    },
  ],
  modify_time: '0',
};

/** What the sample account has set up for itself. */
export function addHabits(world: World): void {
  const { uid } = SAMPLE;
  addKeepings(world, uid, 5, 3);
  configOf(world, uid).set('fast_reply', stored(JSON.stringify(QUICK_REPLIES)));
  const friend = { alias: '国强', description: '周四羽毛球' };
  aliasesOf(world, uid).set(userId(HOME, 21), friend);
}
