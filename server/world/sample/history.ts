/*
 * Gives the sample its past: an opening line in each group, then the written threads of groups,
 * colleagues and apps, and last the state of the sample account's own list. Threads name their
 * partner by group id, account or app id, and each kind is first turned into a conversation. The
 * order matters, as the last step looks up conversations and a message that the earlier ones have
 * posted.
 */
import { senderOf, tips } from '../body';
import { inboxOf, post } from '../inbox';
import { inGroup, singleWith, TIPS, withApp } from '../messages';
import { stuckIn } from '../stuck';
import { configOf, stored } from '../user-config';
import type { World } from '../world';
import { secondsAt } from './clock';
import { BADMINTON, LUNCH, NEWS, PROJECT } from './groups';
import { SAMPLE } from './logins';
import { apps } from './talk/apps';
import { groups } from './talk/groups';
import { people } from './talk/people';
import { project } from './talk/project';
import type { Thread } from './talk/thread';
import { Teller } from './telling';

const DAY = 24 * 3600;

/** Every group begins with the line that says who made it. */
function openGroups(world: World): void {
  // Goes through the groups that the world has at this moment; one added later gets no opening
  // line from here.
  for (const group of world.groups.values()) {
    // The first member whom the world knows counts as the owner, since a Map keeps the order of
    // entry; unknown ids drop out.
    const [owner] = [...group.members.keys()].flatMap((uid) => world.users.get(uid) ?? []);
    if (!owner) continue;
    const body = tips('create', senderOf(owner), [], group.created);
    post(world, inGroup(world, group.id), {
      from: owner.uid,
      type: TIPS,
      body,
      time: group.created,
      unreadBy: [],
    });
  }
}

/** Gives every conversation a past, so that a newcomer meets colleagues at work. */
export function addHistory(world: World, now: number): void {
  openGroups(world);
  const teller = new Teller(world);
  // Takes the way to find a conversation and answers a function for map, which adds that
  // conversation to a thread.
  const place = (make: (id: string) => ReturnType<typeof inGroup>) => (thread: Thread) => ({
    ...thread,
    conversation: make(thread.with),
  });
  const threads = [
    ...[project, ...groups].map(place((id) => inGroup(world, id))),
    ...people.map(place((account) => singleWith(world, SAMPLE.uid, teller.user(account).uid))),
    ...apps.map(place((id) => withApp(world, id, SAMPLE.uid))),
  ];
  // Unread are the last lines of a thread, for the sample account alone: of 5 lines with unread 2,
  // those at 3 and 4.
  teller.tellAll(
    threads.flatMap(({ conversation, lines, unread = 0 }) =>
      lines.map((line, at) => ({
        conversation,
        line,
        time: secondsAt(line[0], now),
        unreadBy: at >= lines.length - unread ? [SAMPLE.uid] : [],
      })),
    ),
  );
  arrange(world, now);
}

/** What the sample account has done to its list: pinned, silenced and folded conversations. */
function arrange(world: World, now: number): void {
  const inbox = inboxOf(world, SAMPLE.uid);
  const project = inbox.find(PROJECT);
  // Being pinned is kept as a time in seconds, here 60 days back, not as a yes or no.
  if (project) inbox.change(project, { pinned: now - DAY * 60 });
  const news = inbox.find(NEWS);
  if (news) inbox.change(news, { muted: true });
  const folded = JSON.stringify({ group: [BADMINTON, LUNCH] });
  configOf(world, SAMPLE.uid).set('folded_conv', stored(folded));

  // Finds the message by a piece of its text. If the thread is reworded without these characters,
  // nothing is stuck and no error tells of it.
  const marked = inGroup(world, PROJECT).messages.findLast(({ body }) =>
    body.includes('逐批升级，'),
  );
  const [owner] = world.groups.get(PROJECT)?.members.keys() ?? [];
  if (marked && owner) stuckIn.set(inGroup(world, PROJECT), new Map([[marked.id, owner]]));
}
