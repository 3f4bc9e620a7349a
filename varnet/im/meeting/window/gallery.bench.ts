import type { Page } from 'playwright-core';
import { clientBench } from '../../../../test/client-bench';
import { median } from '../../../../test/measure';

const PEOPLE = 9;
const KEYS = 60;
const ROUNDS = 4;

/** In the page: how long each key took until the frame that shows its letter was drawn. */
const WATCH_KEYS = `(() => {
  const times = [];
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = ({ data }) => times.push(performance.now() - data);
  addEventListener('keydown', ({ timeStamp }) => {
    requestAnimationFrame(() => port2.postMessage(timeStamp));
  }, true);
  return times;
})()`;

async function type(page: Page): Promise<number> {
  const times = await page.evaluateHandle<number[]>(WATCH_KEYS);
  for (let key = 0; key < KEYS; key += 1) {
    await page.keyboard.press('abcdefgh '.charAt(key % 9));
    await page.waitForTimeout(20 + (key % 7) * 5);
  }
  return median((await times.jsonValue()).slice(-KEYS));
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

/** In the page: the same pictures, of the same size, and nothing else. */
function showPlainly(cameras: MediaStream[]): void {
  const box = document.createElement('div');
  box.id = 'plain';
  box.style.cssText =
    'position:fixed;top:60px;left:260px;z-index:4000;display:grid;grid-template-columns:repeat(3,158px)';
  for (const srcObject of cameras) {
    const video = document.createElement('video');
    Object.assign(video, { srcObject, muted: true, autoplay: true, width: 158, height: 134 });
    box.append(video);
  }
  document.body.append(box);
}

/** Eight pictures cost something by themselves, above all where no graphics card draws them. */
async function typeBesidePictures(page: Page): Promise<number> {
  await page.evaluate(`(${showPlainly})(window.cameras)`);
  const time = await type(page);
  await page.evaluate(() => document.getElementById('plain')?.remove());
  return time;
}

async function typeInMeeting(page: Page): Promise<number> {
  await page.evaluate(() => globalThis.__mainEvent__?.emit('createConference', { media: '2' }));
  await page.waitForSelector('.pcwb');
  await page.evaluate(`(${fill})(window.cameras)`);
  await page.waitForFunction(
    (count) =>
      [...document.querySelectorAll('video')].filter(({ videoWidth }) => videoWidth).length ===
      count - 1,
    PEOPLE,
  );
  const time = await type(page);
  await page.evaluate(() => globalThis.__mainEvent__?.emit('conferenceCloseIm'));
  await page.waitForSelector('.pcwb', { state: 'detached' });
  return time;
}

/** Who writes during a meeting feels no more of it than of its pictures. */
export default clientBench(async ({ page }) => {
  await page.waitForFunction(() => globalThis.__mainEvent__?.get('createConference')?.length);
  await page.locator('.ses-main', { hasText: /^李四/ }).first().click();
  await page.locator('.msg-rich-text-inner[contenteditable]').click();
  await page.evaluate(prepare, PEOPLE);
  const [meeting, plain]: [number[], number[]] = [[], []];
  // In turns, since whatever else runs on the machine slows both.
  for (let round = 0; round < ROUNDS; round += 1) {
    plain.push(await typeBesidePictures(page));
    meeting.push(await typeInMeeting(page));
  }
  const [measured, yardstick] = [Math.min(...meeting), Math.min(...plain)];
  const name = `a key during a meeting of ${PEOPLE}, beside the same pictures without it`;
  return [{ name, measured, yardstick, unit: 'ms', atMost: 1.5 }];
});
