/*
 * Checks the two lists that a conversation is shown from: the window of newest messages, which
 * mergeWindow joins with incoming entries, and the history, which withPage extends page by page.
 * Generated messages carry their order as id, so a result reads as a run of numbers and a gap or a
 * wrong place shows at once. Small helpers reduce each result to ids and end flags. The cases sit
 * right at the limits, such as 19 against 20 entries, so a change by one breaks them.
 */
import { range } from 'lodash-es';
import { describe, expect, test } from 'vitest';
import { withPage } from './history';
import type { MessageListEntry } from './state';
import { type GivenEntry, type MergeRules, mergeWindow } from './window';

/** Messages whose order is their id, ten to a second. */
const messages = (from: number, to: number): MessageListEntry[] =>
  range(from, to + 1).map((order) => ({ id: String(order), order, time: Math.floor(order / 10) }));

/**
 * Own messages and tips are given as id lists and become the predicates that the rules want.
 * Further rules come last, so they can replace the defaults, including the limit of 40.
 */
const merge = (
  window: MessageListEntry[],
  given: GivenEntry[],
  { own = [], tips = [], ...rules }: Partial<MergeRules> & { own?: string[]; tips?: string[] } = {},
) => {
  const { entries, ...rest } = mergeWindow(window, given, {
    limit: 40,
    isOwn: ({ id }) => own.includes(id),
    isLocalTip: ({ id }) => tips.includes(id),
    ...rules,
  });
  const ids = (list: MessageListEntry[]) => list.map(({ id }) => id).join(' ');
  return { ids: ids(entries), cut: ids(rest.cut), left: ids(rest.left), placed: rest.placed };
};
const ids = (from: number, to: number) => range(from, to + 1).join(' ');

describe('a window', () => {
  test('takes few new messages as they come, and a page that nothing joins in place of the old ones', () => {
    const window = messages(1, 10);
    // Nineteen entries are appended although 11 to 49 are missing; one more, in the next case,
    // makes a page that replaces the window and reports the old entries as left.
    expect(merge(window, messages(50, 68)).ids).toBe(`${ids(1, 10)} ${ids(50, 68)}`);
    expect(merge(window, messages(50, 69))).toMatchObject({ ids: ids(50, 69), left: ids(1, 10) });
    // Messages pulled right behind the last known one join the window, however many they are.
    expect(merge(window, messages(11, 35), { follows: true }).ids).toBe(ids(1, 35));
    // Told that they don't follow, even two entries replace the window.
    expect(merge(window, messages(50, 51), { follows: false }).ids).toBe('50 51');
  });

  test('keeps what a page has in common with it, and what came while the page was on its way', () => {
    expect(merge(messages(1, 25), messages(10, 29))).toMatchObject({ ids: ids(1, 29), left: '' });
    // Together these are 41 messages, one above the limit, so the oldest, 30, goes. Message 70
    // came during the pull and stays.
    expect(merge(messages(70, 70), messages(30, 69)).ids).toBe(ids(31, 70));
  });

  test('never loses what could not be sent', () => {
    const own = ['3', '15'];
    expect(merge(messages(1, 20), messages(50, 70), { own }).ids).toBe(`3 15 ${ids(50, 70)}`);
    // Sixty messages are cut to the newest 40, 21 to 60. The unsent 3 and 15 stay on top of that
    // number, so 42 are shown, and the cut holds 1 to 20 without them.
    expect(merge(messages(1, 40), messages(41, 60), { own, follows: true })).toMatchObject({
      ids: `3 15 ${ids(21, 60)}`,
      cut: [...range(1, 21)].filter((id) => !own.includes(String(id))).join(' '),
    });
  });

  test('keeps a tip of its own only where it is the last line', () => {
    const page = messages(50, 69);
    expect(merge(messages(1, 5), page, { tips: ['5'] }).ids).toBe(`5 ${ids(50, 69)}`);
    // Here 5 is the last line, so the tip at 4 goes with the rest of the old window.
    expect(merge(messages(1, 5), page, { tips: ['4'] }).ids).toBe(ids(50, 69));
  });

  test('shows what was written within one second in the order of writing', () => {
    const window = messages(10, 12);
    const write = (id: string, time: number) => ({ id, clientId: id, time: String(time) });
    const own = ['a', 'b'];
    // Called directly, since the second step needs the merged entries themselves and the helper
    // gives back only ids.
    const first = mergeWindow(window, [write('a', 1)], {
      limit: 40,
      isOwn: ({ id }) => own.includes(id),
      isLocalTip: () => false,
    });
    // The clock of this machine may be behind the server's.
    expect(merge(first.entries, [write('b', 0)], { own }).ids).toBe('10 11 12 a b');
  });

  test('shows what is on its way last, where the server will put it', () => {
    // The order 12 is only a guess from the time of sending: when 13 and 14 arrive, the leaving
    // message still moves behind them.
    const window = [...messages(10, 12), { id: 'a', order: 12, time: 1 }];
    const isLeaving = ({ id }: { id: string }) => id === 'a';
    expect(merge(window, messages(13, 14), { own: ['a'], isLeaving }).ids).toBe('10 11 12 13 14 a');
    const film = { id: 'film', order: 12, time: 2 };
    const own = ['a', 'film'];
    // Film isn't leaving, but it is unsent as well and was written a second later, so it keeps its
    // place behind a.
    expect(merge([...window, film], messages(12, 12), { own, isLeaving }).ids).toBe(
      '10 11 12 a film',
    );
  });

  test('holds nothing together that was written behind a gap', () => {
    const window = [...messages(1, 5), { id: '60', order: 60, time: 6, isApart: true }];
    // The page touches 60, which is apart, but not 1 to 5. Sharing 60 therefore doesn't join the
    // old messages to the page.
    expect(merge(window, messages(50, 69))).toMatchObject({ ids: ids(50, 69), left: ids(1, 5) });
    // This page shares 5 with the older part and so closes the gap. All of 1 to 60 belong
    // together, and the limit leaves the last 40.
    expect(merge(window, messages(5, 60)).ids).toBe(ids(21, 60));
  });

  test('finds the place of what was written before anything was there', () => {
    // Order 0 means no place yet, so the time decides: 8 and 9 are from second 0, 10 is the first
    // from second 1, and the message goes right behind it.
    const own = ['a'];
    const { ids: shown, placed } = merge([{ id: 'a', order: 0, time: 1 }], messages(8, 21), {
      own,
    });
    expect(shown).toBe(`8 9 10 a ${ids(11, 21)}`);
    // The new order is reported as well as applied, so that a caller can take it over.
    expect(placed).toEqual([{ id: 'a', order: 10, time: 1 }]);
  });

  test('sorts by order, then time; what comes in counts, also for an id that is there', () => {
    const window = [
      { id: 'a', order: 1, time: 5 },
      { id: 'b', order: 2, time: 5 },
    ];
    // Order and time may come as text and are compared as numbers. Entry c precedes b by its
    // earlier time, d ties with b and comes first, and a moves to the end with its new order 3.
    const given = [
      { id: 'c', order: '2', time: '4' },
      { id: 'd', order: 2, time: 5 },
      { id: 'a', order: 3, time: 6 },
    ];
    expect(merge(window, given).ids).toBe('c d b a');
  });
});

describe('the history', () => {
  // An empty history with both ends open: neither the first nor the last message is known to be
  // reached.
  const NONE = { list: [], top: false, bottom: false };
  const page = (
    [from, to]: [number, number],
    mode: 'update' | 'unshift' | 'push',
    { shown = [] as string[], cap = 120, history = NONE as Parameters<typeof withPage>[0] } = {},
  ) => {
    const entries = messages(from, to);
    const { list, ...ends } = withPage(history, { entries, mode, shown: new Set(shown), cap });
    return { from: list[0]?.id, to: list.at(-1)?.id, length: list.length, ...ends };
  };

  test.each([
    ['a whole older page leaves more above', [81, 100], 'unshift', { top: false, bottom: false }],
    ['a short one is the first', [82, 100], 'unshift', { top: true, bottom: false }],
    ['a short newer page is the last', [120, 138], 'push', { top: false, bottom: true }],
  ] as const)('%s', (_name, [from, to], mode, ends) => {
    // Twenty entries are a whole page and leave the end open; nineteen show that nothing lies
    // beyond.
    expect(page([from, to], mode)).toMatchObject(ends);
  });

  test('a page that reaches the window ends there', () => {
    // The page is whole, yet it ends the history, because 118 and 119 are already in the window.
    // They are left out so that no message appears twice.
    const found = page([100, 119], 'push', { shown: ['118', '119', '120'] });
    expect(found).toMatchObject({ from: '100', to: '117', bottom: true });
  });

  test('never holds more than its cap: it forgets the far end, and can fetch that again', () => {
    const history = { list: messages(101, 210), top: true, bottom: true };
    // 110 and 20 make 130, so the ten oldest go. The top is open again, although it had been
    // reached before.
    expect(page([211, 230], 'push', { history })).toEqual({
      from: '111',
      to: '230',
      length: 120,
      top: false,
      bottom: true,
    });
    // The other way round, 201 to 210 go and the bottom opens. The top stays reached, even though
    // the added page is whole.
    expect(page([81, 100], 'unshift', { history })).toEqual({
      from: '81',
      to: '200',
      length: 120,
      top: true,
      bottom: false,
    });
    // An update starts over: the old list and its reached top are dropped, and only the new page
    // counts.
    expect(page([1, 20], 'update', { history })).toMatchObject({ length: 20, top: false });
  });
});
