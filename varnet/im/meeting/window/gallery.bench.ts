import type { JSHandle, Page } from 'playwright-core';
import { clientBench } from '../../../../test/tools/client-bench';
import { median, WATCH_KEYS } from '../../../../test/tools/measure';

const EDITOR = '.msg-rich-text-inner[contenteditable]';
const PEOPLE = 9;
const KEYS = 68;
const ROUNDS = 6;

async function type(page: Page, times: JSHandle<number[]>): Promise<number[]> {
  for (let key = 0; key < KEYS; key += 1) {
    await page.keyboard.press('abcdefgh '.charAt(key % 9));
    // A frame lasts 17 ms, and a key waits longest right after its beginning: each part gets its keys.
    await page.waitForTimeout(20 + ((key * 5) % 17));
  }
  return times.evaluate((all) => all.splice(0));
}

/** In the page: the meeting needs no conference server, and everybody but the user has a camera. */
function prepare(count: number): void {
  Object.assign(globalThis._conferenceBase ?? {}, {
    joinConference: Promise.resolve.bind(Promise, {}),
  });
  const cameras = Array.from({ length: count - 1 }, (_, at) => {
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: 320, height: 240 });
    const pen = canvas.getContext('2d');
    let turn = 0;
    setInterval(() => {
      turn += 1;
      if (!pen) return;
      pen.fillStyle = `hsl(${at * 40 + turn} 50% 50%)`;
      pen.fillRect(0, 0, 320, 240);
    }, 66);
    return canvas.captureStream(15);
  });
  Object.assign(window, { cameras });
}

/** In the page: fills the meeting that has begun, in which nobody speaks alone. */
function fill(cameras: MediaStream[]): void {
  const { state, action } = globalThis.__zxImStore__ ?? {};
  const room_id = state?.conference.roomId ?? '';
  const present = { room_id, status: '2', mic: '1' };
  const others = cameras.map((mediaStream, at) => {
    const stream_id = `camera ${at}`;
    const options = { autoCreated: true, muted: true, mediaStream };
    globalThis._conferenceBase?.videoMoveTo(stream_id, null, options);
    return { ...present, uid: `person ${at}`, name: `Person ${at}`, camera: '1', stream_id };
  });
  const uid = String(globalThis.__zxMainStore__?.state.loginInfo.loginInfo.get('uid'));
  const newUsers = [{ ...present, uid }, ...others];
  action?.conference.updateState({ newUsers, speakerUid: null, durationSeconds: 1 });
}

async function typeInMeeting(page: Page, times: JSHandle<number[]>): Promise<number[]> {
  await page.evaluate(() => globalThis.__mainEvent__?.emit('createConference', { media: '2' }));
  await page.waitForSelector('.pcwb');
  await page.evaluate(`(${fill})(window.cameras)`);
  await page.waitForFunction(
    (count) =>
      [...document.querySelectorAll('video')].filter(({ videoWidth }) => videoWidth).length ===
      count - 1,
    PEOPLE,
  );
  // The window has taken the keys and shows none of them. A frame that shows nothing may come late, and then the wait
  // for it would be measured.
  await page.locator(EDITOR).focus();
  const typed = await type(page, times);
  await page.evaluate(() => globalThis.__mainEvent__?.emit('conferenceCloseIm'));
  await page.waitForSelector('.pcwb', { state: 'detached' });
  return typed;
}

/** A running meeting must not slow down typing. */
export default clientBench(async ({ page }) => {
  await page.waitForFunction(() => globalThis.__mainEvent__?.get('createConference')?.length);
  await page.locator('.ses-main', { hasText: /^李四/ }).first().click();
  await page.locator(EDITOR).click();
  await page.evaluate(prepare, PEOPLE);
  const times = await page.evaluateHandle<number[]>(WATCH_KEYS);
  const [meeting, without]: [number[], number[]] = [[], []];
  // In turns, since whatever else runs on the machine slows both.
  for (let round = 0; round < ROUNDS; round += 1) {
    without.push(...(await type(page, times)));
    meeting.push(...(await typeInMeeting(page, times)));
  }
  const [measured, yardstick] = [median(meeting), median(without)];
  const name = `a key during a meeting of ${PEOPLE}, beside the same key without it`;
  return [{ name, measured, yardstick, unit: 'ms', atMost: 1.5 }];
});
