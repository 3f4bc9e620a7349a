/*
 * Lets two people write in shared conversations while the server loses, delays and refuses
 * requests and the line breaks, then checks that both ended up with what the server has. During
 * the storm two writers and the weather run side by side until the same moment, and each written
 * text is noted in one list. Afterwards failed messages are sent again until none is open. Then
 * the server's world is compared with that list, and each client's marks, stored messages and
 * drawn rows with the server's world.
 */
import type { Browser } from 'playwright-core';
import { afterEach, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { inboxOf, post } from '../../server/world/inbox';
import { inGroup } from '../../server/world/messages';
import { dice, pick } from '../tools/dice';
import { inStore, openWriters, type Writer } from '../tools/two-people';

/** `STORM_ROUNDS=50 STORM_SECONDS=30 npx vitest run test/storm.test.ts` looks for what one round misses. */
const ROUNDS = Number(process.env.STORM_ROUNDS) || 1;
/**
 * An unset variable gives NaN and so the default; 0 gives the default as well.
 */
const SECONDS = Number(process.env.STORM_SECONDS) || 7;
/**
 * Round after round takes the next seed: three rounds from seed 10 run 10, 11 and 12.
 */
const FIRST_SEED = Number(process.env.STORM_SEED) || 1;
const SETTLED_WITHIN_MS = 40_000;

let server: RunningServer | undefined;
/**
 * Both stay undefined if a test fails before they are started, so the clean-up must cope with
 * that.
 */
let browser: Browser | undefined;

afterEach(async () => {
  await browser?.close();
  await server?.close();
});

const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

const SEND = ['10000', '10008'];
const PULL = ['10002', '10010'];

/** Bad weather: what a line, a server and its answers do to a client within a working day. */
function weather(server: RunningServer, uids: string[], roll: () => number, writeMuch: () => void) {
  // Chance comes from the seed alone, but the writers and the weather draw from the same dice as
  // time passes. A seed therefore repeats the numbers, not necessarily who gets which.
  const one = <Value>(values: readonly Value[]) => pick(roll, values);
  const drop = () => server.dropLinks(one(uids));
  /** Loses a request or its answer, and breaks the line soon after. */
  const lose = (names: string[]) => {
    server.lose(one(names), one(['request', 'answer'] as const));
    // Not waited for, so the line breaks up to 300 ms later, while the request may be on its way.
    setTimeout(() => server.dropLinks(), 300 * roll());
  };
  // Strikes are not awaited, so another restart can be drawn while one is still running; it then
  // does nothing.
  let isUp = true;
  const restart = async () => {
    if (!isUp) return;
    isUp = false;
    await server.restart(one(['hard', 'politely'] as const), 400 * roll());
    isUp = true;
  };
  /** Many messages are written while nobody is connected. */
  const miss = () => {
    server.dropLinks();
    writeMuch();
  };
  // A kind that stands here twice has two places from which it can be drawn.
  const kinds = [
    miss,
    restart,
    drop,
    drop,
    () => lose(SEND),
    () => lose(PULL),
    () => server.hold(one([...SEND, ...PULL]), 600 * roll()),
    () => server.answerOnce(one(SEND), { err_code: one(['125', '31']) }),
    () => server.answerOnce(one(PULL), { err_code: '500' }),
  ];
  return () => void one(kinds)();
}

/**
 * The void keeps the page from waiting for the sending, so a writer goes on while earlier messages
 * are still unanswered.
 */
const send = ({ page }: Writer, sessionId: string, val: string) =>
  page.evaluate((message) => void window.sending.sendMessages({ ...message, messageType: '1' }), {
    sessionId,
    value: { val },
  });

/** Sends again what has failed, as its writer does. Answers what isn't there yet. */
const retry = ({ page }: Writer): Promise<{ text: string; hasFailed: boolean }[]> =>
  page.evaluate(() => {
    const { messageInfo, messageList } = globalThis.__zxImStore__?.state.message ?? {};
    return [...(messageList ?? [])].flatMap(([sessionId, entries]) =>
      entries.flatMap(({ id }) => {
        const { sendError, sendLoading, msg } = messageInfo?.get(id) ?? {};
        // Three cases: what has arrived is left out, what is under way is only reported, and what
        // has failed is reported and sent again.
        if (!sendError && !sendLoading) return [];
        if (sendError) void window.sending.sendMsg({ sessionId, serverId: id, clientId: id });
        return [{ text: String(msg?.client_dt?.[0]?.val), hasFailed: sendError === true }];
      }),
    );
  });

/** The newest messages that the client has of a conversation without a gap between them. */
const windowOf = (writer: Writer, sessionId: string) =>
  inStore(
    writer,
    (store, id) => {
      const window = store.state.message.messageList.get(id) ?? [];
      // The entry marked isApart is the first one behind a gap. With a, b, c, d and the mark at c,
      // the window is c, d. Without a mark the index is -1, and the whole list is taken.
      const gap = window.findLastIndex(({ isApart }) => isApart);
      return window.slice(Math.max(0, gap)).map((entry) => entry.id);
    },
    sessionId,
  );

/** Opens a conversation, and waits for its newest page. */
const open = (writer: Writer, sessionId: string, type: string) =>
  inStore(
    writer,
    async ({ action }, [id, of]) => {
      await action.session.setCurrent(id);
      await action.message.getFirstPageMsgs({ id, type: of });
    },
    [sessionId, type] as const,
  );

/** All of the open conversation back to a message, as its reader gets it page by page. */
const readBack = (writer: Writer, first: string) =>
  inStore(
    writer,
    async ({ state, action }, until) => {
      // Reads the current conversation from the store, so open has to be called before.
      const sesId = state.session.current ?? '';
      const sesType = state.session.sessionInfo.get(sesId)?.type ?? '';
      const all = (state.message.messageList.get(sesId) ?? []).map(({ id }) => id);
      // A request may still fail after the storm, so an empty page is tried again.
      let misses = 0;
      // Ids are compared as whole numbers, because as texts "9" would come after "10". The loop
      // ends when the oldest message reaches the wanted one, or after three pages in a row without
      // anything older.
      while (misses < 3 && all[0] && BigInt(all[0]) > BigInt(until)) {
        const place = { msgId: all[0], sesId, sesType };
        const page = await action.message.getHistoryMsgsPrevPage(place);
        // A page may contain the message it was asked from, which would then stand in the list
        // twice.
        const older = page.map(({ id }) => id).filter((id) => id !== place.msgId);
        misses = older.length > 0 ? 0 : misses + 1;
        all.unshift(...older);
      }
      // The last page can reach further back than asked, so the surplus is cut off.
      return all.filter((id) => BigInt(id) >= BigInt(until));
    },
    first,
  );

test.each(Array.from({ length: ROUNDS }, (_, at) => FIRST_SEED + at))(
  'two people write through storm %i: both see the same, in the same order, each message once',
  { timeout: SECONDS * 1000 + SETTLED_WITHIN_MS + 40_000 },
  async (seed) => {
    server = await startServer({ keepRequests: false });
    const opened = await openWriters(server, [SAMPLE.account, 'lisi']);
    browser = opened.browser;
    const [zhang, li] = opened.writers as [Writer, Writer];
    const { world } = server;
    const groups = [...world.groups.values()]
      .filter(({ members }) => members.has(zhang.uid) && members.has(li.uid))
      .slice(0, 2)
      .map(({ id }) => ({ type: '2', ids: [id], of: () => id }));
    // The two writers know this conversation by different ids, each by the uid of the other, while
    // the server keeps it under both uids. "ids" is for looking it up in the world, "of" gives the
    // id in a writer's client.
    const single = {
      type: '1',
      ids: [zhang.uid, li.uid],
      of: ({ uid }: Writer) => (uid === zhang.uid ? li.uid : zhang.uid),
    };
    const places = [single, ...groups];
    // The order of the ids doesn't matter, so both uids find the same conversation either way
    // round. One that doesn't exist yet counts as empty.
    const truth = (ids: string[]) =>
      [...world.conversations.values()].find(
        (one) => one.ids.length === ids.length && ids.every((id) => one.ids.includes(id)),
      )?.messages ?? [];
    // Messages from before the storm are cut off by these counts later.
    const before = places.map(({ ids }) => truth(ids).length);

    const roll = dice(seed);
    const end = Date.now() + SECONDS * 1000;
    // Shared by both writers and writeMuch. Its length is part of each text and grows with each
    // push, so no two texts are alike, which the comparisons by text rely on.
    const written: string[] = [];
    const writeMuch = () => {
      const group = groups[Math.floor(roll() * groups.length)]?.of() ?? '';
      const from = [...(world.groups.get(group)?.members.keys() ?? [])].at(-1) ?? '';
      // With a roll of 0.5 this writes 15 messages.
      for (let count = 30 * roll(); count > 0; count -= 1) {
        const text = `somebody else ${written.length}`;
        written.push(text);
        const body = JSON.stringify({
          r: { type: '1' },
          u: { uid: from },
          dt: [{ txt: { v: text } }],
        });
        // Goes straight into the world and past both clients, so they have to fetch these messages
        // after coming back.
        post(world, inGroup(world, group), { from, type: '1', body });
      }
    };
    const strike = weather(server, [zhang.uid, li.uid], roll, writeMuch);
    const write = async (writer: Writer) => {
      while (Date.now() < end) {
        const place = places[Math.floor(roll() * places.length)] ?? single;
        const text = `${writer.account} ${written.length}`;
        written.push(text);
        await send(writer, place.of(writer), text);
        if (roll() < 0.1) {
          // The roll covers one place more than there are: with three places, index 3 finds
          // nothing and "-1" becomes current, so the writer has none of these conversations open.
          const next = places[Math.floor(roll() * (places.length + 1))]?.of(writer) ?? '-1';
          await inStore(writer, (store, id) => void store.action.session.setCurrent(id), next);
        }
        await pause(200 * roll());
      }
    };
    const storm = async () => {
      while (Date.now() < end) {
        await pause(1200 * roll());
        strike();
      }
    };
    await Promise.all([write(zhang), write(li), storm()]);

    server.forget();
    const patience = { timeout: SETTLED_WITHIN_MS, interval: 500 };
    // A message that has failed is sent again later and may land behind younger ones. It still has
    // to arrive, but its place in the order is not checked.
    const refused = new Set<string>();
    const isSettled = async (writer: Writer) => {
      const open = await retry(writer);
      for (const { text, hasFailed } of open) if (hasFailed) refused.add(text);
      return open.length === 0;
    };
    for (const writer of [zhang, li]) {
      await expect.poll(() => isSettled(writer), patience).toBe(true);
    }
    const texts = places.map(({ ids }, at) =>
      truth(ids)
        .slice(before[at])
        .map(({ body }) => String(JSON.parse(body).dt[0].txt.v)),
    );
    // Sorted, the two lists are equal only if no text is missing and none is there twice.
    expect(texts.flat().toSorted()).toEqual(written.toSorted());
    for (const { account } of [zhang, li]) {
      const isHis = (text: string) => text.startsWith(account) && !refused.has(text);
      const inOrder = texts.map((posted) => posted.filter(isHis));
      // What he wrote, in the order of writing, limited to what reached this conversation. It must
      // be the same row as the posted one.
      const asWritten = texts.map((posted) =>
        written.filter((text) => isHis(text) && posted.includes(text)),
      );
      expect(inOrder).toEqual(asWritten);
    }

    expect([...zhang.errors, ...li.errors].map((e) => String((e as Error).stack))).toEqual([]);
    // What is unread here, and what the server takes for unread.
    const marksOf = async (writer: Writer) => {
      const all = places.map((place) => place.of(writer));
      const here = await inStore(
        writer,
        ({ state }, ids) => ids.map((id) => Number(state.session.sessionInfo.get(id)?.mark)),
        all,
      );
      const there = all.map((id) => inboxOf(world, writer.uid).find(id)?.unread);
      return { here, there };
    };
    for (const writer of [zhang, li]) {
      await expect
        .poll(async () => {
          const { here, there } = await marksOf(writer);
          // Gives true or both lists, so that a poll that runs out of time shows the differing
          // numbers. The comparison comes before the loop below, where opening a conversation can
          // change what is unread.
          return here.join() === there.join() || { here, there };
        }, patience)
        .toBe(true);
    }
    for (const [at, place] of places.entries()) {
      const ids = truth(place.ids).map(({ id }) => id);
      for (const writer of [zhang, li]) {
        // Taken before the conversation is opened, since opening fetches the newest page and could
        // hide a gap.
        const window = await windowOf(writer, place.of(writer));
        // The messages have no gap, even before the conversation is opened.
        const from = ids.indexOf(window[0] ?? '');
        // From its first message on, the window must match the server's row without a hole: if it
        // starts at index 40 and has 25 entries, they are the entries 40 to 64.
        expect(window).toEqual(ids.slice(from, from + window.length));
        await open(writer, place.of(writer), place.type);
        // The newest 20 at least, and none but the newest.
        const drawn = () =>
          writer.page
            .locator('.im-content-list-item')
            .evaluateAll((rows) => rows.map((row) => row.getAttribute('data-id')));
        // With 50 messages at least 20 rows must be drawn, with 8 all of them. However many there
        // are, they must be the last ones in the server's order.
        const isNewest = (shown: unknown[]) =>
          shown.length >= Math.min(ids.length, 20) &&
          shown.join() === ids.slice(-shown.length).join();
        await expect.poll(async () => isNewest(await drawn())).toBe(true);
        const first = ids[before[at] ?? 0] ?? '0';
        // Everything since the start of the storm, read page by page, must equal the server's row,
        // including its order.
        expect(await readBack(writer, first)).toEqual(ids.slice(before[at]));
      }
    }
  },
);
