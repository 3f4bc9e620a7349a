/*
 * Fills the server's world with small copies of a group the sample user is in, and opens one of
 * them in the client. The copies go straight into the world's map, so they exist there as soon as
 * busyGroups returns. Each write stores a message before pushing it, and openGroup reads the same
 * conversation to learn which message the page must hold before it goes on.
 */
import type { Page } from 'playwright-core';
import { type RunningServer, SAMPLE } from '../../server/index';
import { post } from '../../server/world/inbox';
import { type Conversation, inGroup, type Message } from '../../server/world/messages';

interface BusyGroup {
  id: string;
  conversation: Conversation;
  /** The other one says something; the user's devices hear of it at once. */
  write(text: string): Message;
}

/** New groups of the sample user and one other, who writes there faster than anybody can. */
export function busyGroups(server: RunningServer, count: number): BusyGroup[] {
  const { world } = server;
  const like = [...world.groups.values()].find(({ members }) => members.has(SAMPLE.uid));
  const from = [...(like?.members.keys() ?? [])].find((uid) => uid !== SAMPLE.uid);
  if (!like || !from) throw new Error('The sample user has no group with others');
  // All copies share this one map of two members, so a change to it shows in each.
  const members = new Map([...like.members].filter(([uid]) => [from, SAMPLE.uid].includes(uid)));
  return Array.from({ length: count }, (_, place) => {
    // Ids follow from the copied group: 7 would give 100007, then 100008. A second call that
    // copies the same group starts at the same ids and replaces the earlier entries.
    const id = `${BigInt(like.id) + 100_000n + BigInt(place)}`;
    world.groups.set(id, { ...like, members, id, name: `会话 ${place + 1}` });
    const conversation = inGroup(world, id);
    return {
      id,
      conversation,
      write(text) {
        const body = JSON.stringify({
          r: { type: '1' },
          u: { uid: from, n: world.users.get(from)?.name },
          dt: [{ txt: { v: text } }],
        });
        const message = post(world, conversation, { from, type: '1', body });
        const push = { from_group_id: id, srv_msg_id: message.id, push_msg: body };
        server.push(SAMPLE.uid, '10009', push);
        return message;
      },
    };
  });
}

/** Opens a group without the mouse, which misses rows that still move. */
export async function openGroup(page: Page, { id, conversation }: BusyGroup): Promise<void> {
  await page.waitForFunction(
    (id) => globalThis.__zxImStore__?.state.session.sessionInfo.has(id),
    id,
  );
  await page.evaluate((id) => globalThis.__zxImStore__?.action.session.setCurrent(id), id);
  const newest = conversation.messages.at(-1)?.id ?? '';
  await page.waitForFunction(
    (id) => globalThis.__zxImStore__?.state.message.messageInfo.has(id),
    newest,
  );
  await page.waitForSelector('.im-content-list-item');
}
