/*
 * Writes to a server that keeps its data in a temporary folder, closes it, and starts a second one
 * on the same folder to compare what it knows. The values to compare are taken from the first
 * server before it closes. The folder is removed after the test.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { SAMPLE, startServer } from './index';
import { followsOf } from './world/follows';
import { inboxOf, post } from './world/inbox';
import { changeUser } from './world/keepings';
import { singleWith } from './world/messages';

const dataFolder = mkdtempSync(join(tmpdir(), 'pellin-saved-'));
afterEach(() => rmSync(dataFolder, { recursive: true }));

test('who was logged in, what was written, is unread, was kept and set outlive the server', async () => {
  const first = await startServer({ dataFolder });
  const user = first.world.users.get(SAMPLE.uid);
  // Another user than the sample one, as the message has to come from somebody else to count as
  // unread.
  const peer = [...first.world.users.keys()].find((uid) => uid !== SAMPLE.uid) ?? '';
  if (!user) throw new Error('There is no sample user');
  const { accessToken } = first.world.sessions.open(user, { type: '5', id: 'device' });
  const body = JSON.stringify({ dt: [{ txt: { v: 'still here' } }] });
  const draft = { from: peer, type: '1', body };
  const { id } = post(first.world, singleWith(first.world, user.uid, peer), draft);
  const before = inboxOf(first.world, user.uid).find(peer);
  const { version } = inboxOf(first.world, user.uid);
  followsOf(first.world, user.uid).set(peer, '1');
  changeUser(first.world, user, { sign: 'new words' });
  // Awaited, so that the two servers never use the folder at the same time.
  await first.close();

  const { world, close } = await startServer({ dataFolder });
  expect(world.sessions.find(accessToken)?.uid).toBe(user.uid);
  expect(singleWith(world, user.uid, peer).messages.at(-1)).toMatchObject({ id, body });
  expect(inboxOf(world, user.uid).find(peer)?.unread).toBe(before?.unread);
  expect(inboxOf(world, user.uid).version).toBe(version);
  expect(followsOf(world, user.uid).get(peer)).toBe('1');
  expect(world.users.get(user.uid)?.sign).toBe('new words');
  // The count must go on from the kept one: if 1 was unread before, the same draft posted once
  // more makes it 2, not 1.
  post(world, singleWith(world, user.uid, peer), draft);
  expect(inboxOf(world, user.uid).find(peer)?.unread).toBe((before?.unread ?? 0) + 1);
  await close();
});
