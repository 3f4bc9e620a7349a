import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setFolder } from './folders';
import { holdInstance, releaseInstance } from './single-instance';

vi.mock('node:child_process', () => ({ spawnSync: vi.fn() }));
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  return { ...fs, writeFileSync: vi.fn(fs.writeFileSync) };
});

const visit = { argv: [], workingDirectory: '/', additionalData: undefined };
const start = () => holdInstance(visit, () => {});
/** Answers the knock at the door of the instance that the lock names. */
const answer = (status: number) => ({ status }) as ReturnType<typeof spawnSync>;

let lock: string;
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'pellin-instance-'));
  setFolder('userData', folder);
  lock = join(folder, 'instance.lock');
});
afterEach(releaseInstance);

test('of two that start after a crash, the slower one leaves the lock to the other', () => {
  writeFileSync(lock, 'crashed');
  vi.mocked(spawnSync)
    .mockImplementationOnce(() => {
      writeFileSync(lock, 'faster');
      return answer(1);
    })
    .mockReturnValueOnce(answer(0));
  expect(start()).toBe(false);
  expect(readFileSync(lock, 'utf8')).toBe('faster');
});

test('a full disk keeps nobody from starting', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.mocked(writeFileSync).mockImplementationOnce(() => {
    throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });
  });
  expect(start()).toBe(true);
});
