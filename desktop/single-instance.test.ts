import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setFolder } from './folders';
import { holdInstance, instanceName, releaseInstance } from './single-instance';

vi.mock(import('node:child_process'), async (load) => ({ ...(await load()), spawnSync: vi.fn() }));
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
afterEach(() => {
  releaseInstance();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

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

test('what others have put into the common temporary folder keeps nobody from starting, nor from being visited', async () => {
  const common = mkdtempSync(join(tmpdir(), 'pellin-common-'));
  vi.stubEnv('XDG_RUNTIME_DIR', '');
  vi.stubEnv('TMPDIR', common);
  const theirs = `${instanceName()}.sock`;
  mkdirSync(join(common, theirs));
  const receive = vi.fn();
  expect(holdInstance(visit, receive)).toBe(true);

  vi.mocked(spawnSync).mockReturnValueOnce(answer(0));
  expect(start()).toBe(false);
  // This process is the one that has to answer.
  const [program = '', args = []] = vi.mocked(spawnSync).mock.lastCall ?? [];
  expect(await once(spawn(program, args), 'exit')).toEqual([0, null]);
  expect(receive).toHaveBeenCalledExactlyOnceWith({ argv: [], workingDirectory: '/' });
  releaseInstance();
  expect(readdirSync(common)).toEqual([theirs]);
});

test.each(['XDG_RUNTIME_DIR', 'TMPDIR'])(
  'a folder in %s that isn’t there keeps nobody from starting',
  async (name) => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    vi.stubEnv('XDG_RUNTIME_DIR', '');
    vi.stubEnv(name, '/nowhere');
    expect(start()).toBe(true);
    await expect.poll(() => warn).toHaveBeenCalled();
  },
);
