/*
 * Tests how several starts agree through one note file, and how the own server keeps its port from
 * one run to the next. Each test has a new temporary folder, which is removed afterwards, so
 * neither a note nor a remembered port reaches the next test.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startOwnServer } from './own-server';
import { claim, noteRunning } from './running';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'pellin-start-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test('a second start waits while the first one builds, and gets its server', async () => {
  const note = join(folder, 'data/running.json');
  // Undefined means that the caller has the claim and is the one to build. The folder "data"
  // doesn't exist yet at this point.
  expect(await claim(note)).toBeUndefined();
  const onWait = vi.fn();
  const second = claim(note, onWait);
  // The note may be written only once the second claim is waiting; otherwise that claim could find
  // it finished and the wait would go untested.
  await vi.waitFor(() => expect(onWait).toHaveBeenCalledOnce());
  noteRunning(note, { address: 'http://127.0.0.1:1', spki: 's' });
  expect(await second).toMatchObject({ address: 'http://127.0.0.1:1', spki: 's' });
  expect(await claim(note)).toMatchObject({ address: 'http://127.0.0.1:1' });
});

test('the folder of a start that was killed is free', async () => {
  const note = join(folder, 'running.json');
  // spawnSync returns after the process has ended, so the note names a process that is gone.
  const { pid } = spawnSync(process.execPath, ['--version']);
  writeFileSync(note, JSON.stringify({ pid, address: 'http://127.0.0.1:1' }));
  expect(await claim(note)).toBeUndefined();
});

const listenAt = (port: number) =>
  new Promise<Server>((done) => {
    const other = createServer().listen(port, '127.0.0.1', () => done(other));
  });

test('a server whose port was taken stays at the one that it got', async () => {
  const first = await startOwnServer({ dataFolder: folder });
  const port = Number(new URL(first.address).port);
  await first.close();
  // Takes the first server's port, which forces the second one to another. The third must then
  // choose the second's port, although the first is free again.
  const other = await listenAt(port);
  const second = await startOwnServer({ dataFolder: folder });
  expect(second.address).not.toBe(first.address);
  await second.close();
  await new Promise((done) => other.close(done));
  const third = await startOwnServer({ dataFolder: folder });
  expect(third.address).toBe(second.address);
  await third.close();
});
