/*
 * Floods two groups with 200 messages each and checks what the page makes of them, both in the
 * open conversation and in the one that is only listed. Server, page and groups are set up once
 * and shared, so the second test starts from what the first has left behind. The writing happens
 * on the server's side, while the checks read the page's list, its scroll position and its store.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import { inboxOf } from '../../server/world/inbox';
import { busyGroups, openGroup } from '../tools/busy-groups';
import { openInBrowser } from '../tools/opened';

/** As many as the client pulls at once, and more than it keeps of a conversation. */
const MANY = 200;

let server: RunningServer;
let page: Page;
let close: () => Promise<void>;
let open: ReturnType<typeof busyGroups>[number];
let other: ReturnType<typeof busyGroups>[number];

beforeAll(async () => {
  ({ server, page, close } = await openInBrowser());
  [open, other] = busyGroups(server, 2) as [typeof open, typeof other];
  for (let number = 1; number <= 60; number += 1) open.write(`早 ${number}`);
  other.write('早');
  await openGroup(page, open);
});

afterAll(() => close());

const list = () => page.locator('.im-content-list');

/**
 * Zero means that the list stands at its end. Rounding keeps a fractional scroll position from
 * failing that comparison.
 */
const distanceToEnd = () =>
  list().evaluate(({ scrollHeight, clientHeight, scrollTop }) =>
    Math.round(scrollHeight - clientHeight - scrollTop),
  );

const drawn = () => list().locator('.msg-copy-el').allTextContents();

/** Writes in both groups as fast as the server can send. */
async function burst(word: string): Promise<void> {
  for (let number = 1; number <= MANY; number += 1) {
    for (const group of [open, other]) group.write(`${word} ${number}`);
    // Gives the event loop a turn after each 50 rounds, which are 100 messages. Without it the 400
    // writes would run in one go, and nothing else in this process could work in between.
    if (number % 50 === 0) await new Promise(setImmediate);
  }
}

const badgeOf = (id: string) =>
  page.evaluate((id) => globalThis.__zxImStore__?.state.session.sessionInfo.get(id)?.mark, id);

test('a burst ends with the newest messages, each once and in order, and the badge counts those elsewhere', async () => {
  await burst('午');
  await expect.poll(async () => (await drawn()).at(-1)).toBe(`午 ${MANY}`);
  // With MANY at 200 these are 161 (200 - 39 + 0) to 200 (200 - 39 + 39). The exact comparison
  // fails on a gap, a repetition or a wrong order.
  const newest = Array.from({ length: 40 }, (_, at) => `午 ${MANY - 39 + at}`);
  await expect.poll(drawn).toEqual(newest);
  expect(await distanceToEnd()).toBe(0);
  // The 200 of the burst, and the one that beforeAll has written.
  expect(await badgeOf(other.id)).toBe(MANY + 1);
  // The messages in the open conversation count as read.
  const last = open.conversation.messages.at(-1);
  await expect.poll(() => last?.readers.has(SAMPLE.uid)).toBe(true);
  await expect.poll(() => badgeOf(open.id)).toBe(0);
  await expect.poll(() => inboxOf(server.world, SAMPLE.uid).find(open.id)?.unread).toBe(0);
});

test('whoever reads further up stays there, and is told how many have come', async () => {
  await list().hover();
  await page.mouse.wheel(0, -1000);
  await expect.poll(distanceToEnd).toBeGreaterThan(500);
  const isInView = `(() => {
    const box = document.querySelector('.im-content-list').getBoundingClientRect();
    const inView = [...document.querySelectorAll('.im-content-list .msg-copy-el')]
      .filter((text) => text.getBoundingClientRect().top > box.top);
    return inView[0].textContent + ' at ' + Math.round(inView[0].getBoundingClientRect().top);
  })()`;
  // Text and pixel position together, so that a small shift of the same message fails the test
  // too.
  const before = await page.evaluate(isInView);
  await burst('晚');
  await page.getByText(`${MANY}条未读消息`).waitFor();
  expect(await page.evaluate(isInView)).toBe(before);

  await page.getByText(`${MANY}条未读消息`).click();
  await page.locator('.msg-bubble-box-search').waitFor();
});
