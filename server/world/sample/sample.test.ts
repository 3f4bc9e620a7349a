/*
 * Fills a new world with the sample and checks, through the inbox of the sample account, that the
 * expected types and statuses occur and that no file is missing.
 */
import { expect, it } from 'vitest';
import { inboxOf } from '../inbox';
import { World } from '../world';
import { fillWithSample, SAMPLE } from './index';

it('shows every kind of message, and has every file that they show', () => {
  const world = new World({ tokenLifetime: 60 });
  fillWithSample(world);
  const messages = inboxOf(world, SAMPLE.uid).entries.flatMap(
    (entry) => entry.conversation.messages,
  );
  const kinds = new Set(messages.map(({ type }) => Number(type)));
  expect([...kinds].sort((left, right) => left - right)).toEqual([
    1, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 17, 18, 19,
  ]);
  // Statuses 2 and 3 come from the edited and the recalled lines.
  expect(new Set(messages.map(({ status }) => status))).toEqual(new Set(['1', '2', '3']));

  // Bodies are searched as JSON text, which needs no knowledge of how a type is built. Comparing
  // with an empty list makes a failure print the missing ids.
  const named = /"(?:mid|fid|image|img_fid|logo_media_id|a)":"([^"]+)"/g;
  const files = messages.flatMap(({ body }) => [...body.matchAll(named)].map(([, fid]) => fid));
  expect(files.filter((fid) => !world.files.get(fid ?? ''))).toEqual([]);
});
