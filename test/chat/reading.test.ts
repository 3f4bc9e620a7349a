/*
 * Checks where the list of messages stands while a colleague writes, the user scrolls and the
 * window changes size. The colleague writes from his own page, and the tests compare what the
 * reader's page shows with what the server has stored. They share one growing conversation and its
 * scroll position, so their order matters: several begin at the end because the one before
 * finished there, and some look for messages written earlier. Movement is measured in the page
 * frame by frame, as a jump that is put right at once would escape a look before and after.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { inStore, openWriters, type Writer } from '../tools/two-people';

const GROUP = '桌面端项目组';
/** More messages than the client keeps of a conversation, and than the server sends in one page. */
const WRITTEN = 70;
/** How many messages arrive while the user reads further up. */
const NEW = 25;

let server: RunningServer;
let browser: Browser;
let reader: Writer;
let colleague: Writer;
let page: Page;
let group: string;

/**
 * Resolves before the next message is written, so numbered messages keep their order. The session
 * and the text are passed in, because the function runs in the colleague's page.
 */
const write = (val: string) =>
  colleague.page.evaluate(
    ({ sessionId, val }) =>
      window.sending.sendMessages({ sessionId, messageType: '1', value: { val } }),
    { sessionId: group, val },
  );

beforeAll(async () => {
  server = await startServer();
  const { browser: started, writers } = await openWriters(server, [SAMPLE.account, 'lisi']);
  browser = started;
  // The writers come in the order of the accounts above: the sample user reads, lisi writes.
  [reader, colleague] = writers as [Writer, Writer];
  page = reader.page;
  const found = await inStore(
    reader,
    ({ state }, title) =>
      [...state.session.sessionInfo.values()].find((one) => one.title === title),
    GROUP,
  );
  group = found?.id ?? '';
  // Written before the conversation is opened, so the reader meets a long history instead of
  // watching it arrive.
  for (let number = 1; number <= WRITTEN; number += 1) await write(`第 ${number} 条`);
  await page.locator(`[data-sid="${group}"]`).click();
  await message(`第 ${WRITTEN} 条`).waitFor();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

/**
 * Takes the oldest match in the list. hasText finds parts of texts too, so 早 2 would also fit 早
 * 25.
 */
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).first();

const list = () => page.locator('.im-content-list');

/**
 * Pixels still hidden below the view: with a height of 5000, a view of 600 and a scrollTop of 4400
 * it is 0. Rounded because scrollTop can be a fraction.
 */
const distanceToEnd = () =>
  list().evaluate(({ scrollHeight, clientHeight, scrollTop }) =>
    Math.round(scrollHeight - clientHeight - scrollTop),
  );

/**
 * The wheel acts on whatever lies under the pointer, so the pointer must be over the list first.
 * Negative pixels scroll up.
 */
const scroll = async (pixels: number) => {
  await list().hover();
  await page.mouse.wheel(0, pixels);
};

/**
 * The browser stops at the end however far the wheel goes. Waiting for the marker to vanish as
 * well keeps an old count of unread messages out of the next test.
 */
const toEnd = async () => {
  await scroll(100_000);
  await expect.poll(distanceToEnd).toBe(0);
  await page.locator('.unread-marker.is-bottom').waitFor({ state: 'detached' });
};

const countItems = () => page.locator('.im-content-list-item').count();

/** Runs in the page: notes in each frame where the first message in view stands. */
function watchFirst() {
  const box = document.querySelector('.im-content-list');
  const top = box?.getBoundingClientRect().top ?? 0;
  const texts = [...document.querySelectorAll('.im-content-list .msg-copy-el')];
  // Takes the first text that begins below the upper edge, so a message cut off at the top isn't
  // the one being watched.
  const first = texts.find((text) => text.getBoundingClientRect().top > top);
  const places = new Set<number>();
  let isOver = false;
  const look = () => {
    // The set keeps a place once however many frames it lasts. A message taken out of the document
    // counts as -1, so losing it shows as a move too.
    places.add(first?.isConnected ? Math.round(first.getBoundingClientRect().top) : -1);
    if (!isOver) requestAnimationFrame(look);
  };
  // The first look happens at once and records the place before anything is done.
  look();
  return {
    end() {
      isOver = true;
      return [...places];
    },
  };
}

/** How many places the first message in view has had while something happened. */
async function movesDuring(act: () => Promise<unknown>): Promise<number> {
  // A handle keeps the watcher alive in the page, as its end function couldn't be sent back to the
  // test.
  const watch = await page.evaluateHandle(watchFirst);
  await act();
  // The starting place is included, so 1 means it stood still. Places of 412, 437 and 412 again
  // would give 2, although the message ended where it began.
  return (await watch.evaluate((first) => first.end())).length;
}

test('what is pinned above the messages moves none of them', async () => {
  const pinned = page.locator('.stick-msgs');
  await pinned.waitFor();
  // Kept so that the same pins can be put back after they have been taken away.
  const stickMsgs = await inStore(
    reader,
    ({ state }, id) => state.session.sessionInfo.get(id)?.stickMsgs,
    group,
  );
  const pin = (stickMsgs?: readonly unknown[]) =>
    inStore(reader, ({ action }, { id, ...pins }) => action.session.mergeSesInfo(id, pins), {
      id: group,
      stickMsgs,
    });
  // Waits for the bar to go and to return, so that both changes of layout fall within the time
  // watched.
  const goAndCome = async () => {
    await pin([]);
    await pinned.waitFor({ state: 'detached' });
    await pin(stickMsgs);
    await pinned.waitFor();
  };
  expect(await movesDuring(goAndCome)).toBe(1);
  expect(await distanceToEnd()).toBe(0);
  // The same once more away from the end, where staying at the end can't hide a shift.
  await list().evaluate((box) => {
    box.scrollTop = 300;
  });
  expect(await movesDuring(goAndCome)).toBe(1);
  await toEnd();
});

test('who is at the end stays there, whatever comes and grows', async () => {
  expect(await distanceToEnd()).toBe(0);
  // Makes number 67 of 70 taller, a message above the newest one, so that the content grows
  // without anything new arriving.
  await message(`第 ${WRITTEN - 3} 条`).evaluate((item) => {
    item.style.paddingTop = '300px';
  });
  await expect.poll(distanceToEnd).toBe(0);
  await write('还在吗');
  await message('还在吗').waitFor();
  // A lower and narrower window both shrinks the view and wraps texts anew. The end must stay in
  // sight through both.
  await page.setViewportSize({ width: 900, height: 500 });
  await expect.poll(distanceToEnd).toBe(0);
});

test('what is read stays there when newer messages need its room', async () => {
  const writeMany = async (word: string) => {
    for (let number = 1; number <= NEW; number += 1) await write(`${word} ${number}`);
    // known throws until the server has the text. expect.poll takes that as a failed try and asks
    // again.
    await expect.poll(() => known(`${word} ${NEW}`)).toBeTruthy();
  };
  // These 25 arrive while the reader is at the end, so they don't count as unread later. Only the
  // 25 that come after he has scrolled up do.
  await writeMany('早');
  await message(`早 ${NEW}`).waitFor();
  await list().evaluate((box) => {
    box.scrollTop = 300;
  });
  const news = async () => {
    await writeMany('晚');
    await page.getByText(`${NEW}条未读消息`).waitFor();
  };
  expect(await movesDuring(news)).toBe(1);
  await toEnd();
});

test('what is read stays where it is while messages come in above and below', async () => {
  // Counted before scrolling to the top, since that is what brings in older messages.
  const before = await countItems();
  await list().evaluate((box) => {
    box.scrollTop = 0;
  });
  const older = async () => {
    await expect.poll(countItems).toBeGreaterThan(before);
    // More than the list of the newest messages can hold, so that some move to the history while
    // the user reads.
    for (let number = 1; number <= NEW; number += 1) await write(`新消息 ${number}`);
    await page.getByText(`${NEW}条未读消息`).waitFor();
  };
  expect(await movesDuring(older)).toBe(1);
  // A wider window wraps the texts above differently, which would shift the message if its place
  // weren't kept.
  expect(await movesDuring(() => page.setViewportSize({ width: 1200, height: 700 }))).toBe(1);

  await page.getByText(`${NEW}条未读消息`).click();
  // The match is exact because 新消息 1 is also the beginning of 新消息 10 to 新消息 19.
  await page.locator('.msg-bubble-box-search').getByText('新消息 1', { exact: true }).waitFor();
  await toEnd();
});

test('one’s own message is there in the next frame, wherever one reads', async () => {
  await scroll(-800);
  await expect.poll(distanceToEnd).toBeGreaterThan(500);
  // Sending and looking happen in one call within the page. A trip back to the test in between
  // would let more frames pass than the one allowed.
  const isShown = await page.evaluate(async (sessionId) => {
    const request = { sessionId, messageType: '1', value: { val: '看到了' } };
    // Not awaited: the message has to be shown without waiting for the sending to finish.
    void window.sending.sendMessages(request);
    await new Promise(requestAnimationFrame);
    const end = document.querySelector('.im-content-list')?.getBoundingClientRect().bottom ?? 0;
    const newest = [...document.querySelectorAll('.im-content-list-item')].at(-1);
    // One pixel is allowed for rounding. Without any message this gives undefined, which the test
    // doesn't accept as true.
    const isInView = newest && newest.getBoundingClientRect().bottom <= end + 1;
    return isInView && newest.textContent.includes('看到了');
  }, group);
  expect(isShown).toBe(true);
});

/** What the server knows of a message. */
function known(text: string) {
  // Searches the stored bodies of all conversations and takes the first that contains the text, so
  // a text must be peculiar to one message. 第 5 条 is, as 第 15 条 doesn't contain it.
  const said = [...server.world.conversations.values()].flatMap(({ messages }) => messages);
  const found = said.find(({ body }) => body.includes(text));
  if (!found) throw new Error(`Nobody wrote ${text}`);
  return found;
}

test('a message from long ago is found, marked for a moment, and left again', async () => {
  const jump = (id: string) =>
    inStore(reader, ({ action }, id) => action.message.setSearchId(id), id);
  await jump(known('第 5 条').id);
  const marked = page.locator('.msg-bubble-box-search');
  await marked.getByText('第 5 条').waitFor();
  // The mark has to go by itself, as nothing is clicked in between.
  await marked.waitFor({ state: 'detached' });
  await page.getByText('直达最新消息').click();
  // Written by the test before, so it is the newest message at this point.
  await message('看到了').waitFor();
  expect(await distanceToEnd()).toBe(0);

  // No message has this id. The user is told so, and the list stays at the end.
  await jump('1');
  await page.getByText('无法定位到消息(消息不存在)').waitFor();
  expect(await distanceToEnd()).toBe(0);
});

test('the sender hears that a message was read once it has been in view', async () => {
  const isRead = (text: string) => known(text).readers.has(reader.uid);
  await write('有空吗');
  await expect.poll(() => isRead('有空吗')).toBe(true);
  await scroll(-800);
  // Arrives below the view, as the list has just been scrolled up. It may count as read only after
  // the click on the marker brings it into sight.
  await write('今晚发布');
  await page.getByText('1条未读消息').waitFor();
  await page.waitForTimeout(2500); // until the next report has gone
  expect(isRead('今晚发布')).toBe(false);
  await page.getByText('1条未读消息').click();
  await expect.poll(() => isRead('今晚发布')).toBe(true);
});

test('what came while the user looked at his contacts is read once the messages are back in view', async () => {
  // With the list at its end, only the contacts lying in front keep the next message from being
  // seen.
  await toEnd();
  await page.getByTitle('通讯录', { exact: true }).click();
  await write('你在吗');
  const mark = () =>
    inStore(reader, ({ state }, id) => state.session.sessionInfo.get(id)?.mark, group);
  // Makes sure that the message has arrived and counts as unread before the reader goes back to
  // the chat.
  await expect.poll(mark).toBe(1);
  await page.getByTitle('聊天', { exact: true }).click();
  await expect.poll(() => known('你在吗').readers.has(reader.uid)).toBe(true);
  expect(await mark()).toBe(0);
});

test('the way to the unread messages leads to the first of them, whatever has come since', async () => {
  // Any other conversation will do. The group must not be the open one while the ten messages come
  // in.
  await page.locator(`.im-session-list [data-sid]:not([data-sid="${group}"])`).first().click();
  for (let number = 1; number <= 10; number += 1) await write(`午 ${number}`);
  await page.locator(`[data-sid="${group}"]`).click();
  await page.getByText('10条未读消息').waitFor();
  for (let number = 1; number <= 5; number += 1) await write(`晚饭 ${number}`);
  await message('晚饭 5').waitFor();
  await page.getByText('10条未读消息').click();
  // Counting ten back from the newest would end at 午 6, because five more have come since. The
  // exact match tells 午 1 from 午 10.
  await page.locator('.msg-bubble-box-search').getByText('午 1', { exact: true }).waitFor();
});

test('who is at the end and opens up a long message reads on where he is', async () => {
  const cutLong = (cuts: boolean) =>
    page.evaluate(
      (cuts) => globalThis.__zxMainStore__?.action.mainInfo.setMsgHeightLimit(cuts),
      cuts,
    );
  await cutLong(true);
  await toEnd();
  // 82 lines, enough to be cut and to leave more than 500 pixels below once unfolded.
  await write(`Long story\n${'line\n'.repeat(80)}The end`);
  const unfold = page.getByRole('button', { name: '显示全文' });
  await unfold.waitFor();
  await expect.poll(distanceToEnd).toBe(0);
  const story = message('Long story');
  const before = await story.boundingBox();
  await unfold.click();
  await unfold.waitFor({ state: 'detached' });
  // Here the list must not follow its end, unlike when a message grows by itself: the reader wants
  // to go on from the start of the story, which keeps its height on the screen.
  await expect.poll(distanceToEnd).toBeGreaterThan(500);
  expect((await story.boundingBox())?.y).toBe(before?.y);
  // Puts the setting back, so that the cut doesn't outlast this test.
  await cutLong(false);
  await toEnd();
});
