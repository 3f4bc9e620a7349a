import { client } from 'relvo/client';
import { Monitor } from 'relvo/monitor';
import { masked } from './masked';
import { importModule, page } from './page';
import { getParam } from './query';

/** A tool that is opened later still sees how the page began. */
const KEEP_MS = 120_000;

/** What was logged and waits for the tool; gone for good once nobody asked for it in time. */
let buffer: Monitor<Promise<unknown>> | undefined = new Monitor();

let isOn = Boolean(page.debugTool || getParam(page.location?.href ?? '').debug || page.debug);

setTimeout(() => {
  if (!isOn) buffer = undefined;
}, KEEP_MS);

/** Hands everything that waits to the tool, which is loaded unless the page has it. */
function open(): void {
  isOn = true;
  if (page.debugTool) buffer?.go(Promise.resolve());
  else if (page.System) buffer?.go(importModule('snorvel'));
}

/** One call for the debugging tool. Answers what the tool does, or nothing when nobody listens any more. */
export function tool(key: string, ...data: unknown[]): Promise<unknown> | undefined {
  if (!buffer) return undefined;
  const waiting = buffer;
  const copies = data.map(masked);
  const ready = new Promise<unknown>((resolve) => waiting.once(resolve));
  if (isOn) open();
  return ready.then(() => page.debugTool?.(key, ...copies));
}

/** Logs for the debugging tool. If that fails, the caller doesn't hear of it. */
export function log(...data: unknown[]): void {
  tool('log', ...data)?.catch(() => {});
}

const openOthers = page.debugToolOpen;
page.debugToolOpen = () => {
  open();
  openOthers?.();
};

const NEXT_CLICK_MS = 500;
const HOLD_STILL_MS = 5000;

/** Phones have no console: four quick clicks and then none for a while open the tool. */
function watchClicks(): void {
  let count = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const onClick = () => {
    clearTimeout(timer);
    count = (count + 1) % 5;
    if (count === 4) {
      timer = setTimeout(() => {
        document.removeEventListener('click', onClick, true);
        open();
      }, HOLD_STILL_MS);
    } else {
      timer = setTimeout(() => {
        count = 0;
      }, NEXT_CLICK_MS);
    }
  };
  document.addEventListener('click', onClick, true);
}

if (page.document && !client.system.pc) watchClicks();
