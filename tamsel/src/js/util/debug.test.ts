// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const DESKTOP = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36';
const PHONE = 'Mozilla/5.0 (Linux; Android 9; x) AppleWebKit/537.36';

let opened: string[];
let debugTool: ReturnType<typeof vi.fn>;

/** The library as a page loads it. */
async function start(address: string, userAgent = DESKTOP) {
  history.replaceState(null, '', address);
  vi.stubGlobal('navigator', { userAgent });
  vi.resetModules();
  return (await import('./debug')).tool;
}

const open = () => Reflect.get(globalThis, 'debugToolOpen')();
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const listening = vi.spyOn(document, 'addEventListener');

beforeEach(() => {
  vi.useFakeTimers();
  opened = [];
  debugTool = vi.fn((_key, value) => `shown ${value}`);
  vi.stubGlobal('debugToolOpen', () => opened.push('another library'));
  vi.stubGlobal('System', {
    import: async (name: string) => {
      opened.push(name);
      vi.stubGlobal('debugTool', debugTool);
    },
  });
});
afterEach(() => {
  for (const given of listening.mock.calls) document.removeEventListener(...given);
  listening.mockClear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a page asked to debug loads the tool with the first entry', async () => {
  const tool = await start('/?debug=0');
  expect(await tool('log', 'a')).toBe('shown a');
  expect(await tool('log', 'b')).toBe('shown b');
  expect(opened).toEqual(['snorvel']);
});

test('a tool opened within two minutes hears all, and a later one nothing', async () => {
  const tool = await start('/');
  const first = tool('log', 'a');
  await wait(119_000);
  expect(opened).toEqual([]);
  open();
  expect(opened).toEqual(['snorvel', 'another library']);
  expect(await first).toBe('shown a');
  await wait(9000);
  expect(await tool('log', 'b')).toBe('shown b');

  vi.stubGlobal('debugTool', undefined);
  const late = await start('/');
  await wait(120_000);
  expect(late('log', 'c')).toBeUndefined();
  open();
  expect(debugTool).toHaveBeenCalledTimes(2);
});

test.each([
  ['four quick clicks and then none', PHONE, [0, 400, 400, 400], true],
  ['a fifth click', PHONE, [0, 400, 400, 400, 4000], false],
  ['a slow click', PHONE, [0, 400, 600, 400], false],
  ['clicks at a desk', DESKTOP, [0, 400, 400, 400], false],
])('%s', async (_, userAgent, pauses, isOpened) => {
  const tool = await start('/', userAgent);
  void tool('log', 'a');
  for (const pause of pauses) {
    await wait(pause);
    document.body.click();
  }
  await wait(5000);
  expect(opened).toEqual(isOpened ? ['snorvel'] : []);
});
