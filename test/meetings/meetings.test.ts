/*
 * Runs whole meetings between three people, each logged in on a page of their own in one browser,
 * with simulated camera, microphone and screen. Tests start a call, answer or refuse it by the
 * real buttons, and judge by what arrives: frames that go on coming, sound above silence, the
 * state that the others see and the line that the conversation keeps. Page clocks are pushed
 * forward instead of waiting. The pages live through all tests, so after each one all three must
 * be at rest, with no window, ring or captured device left.
 */
import { type Browser, chromium, type Locator, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { type RunningServer, startServer } from '../../server/index';
import { showPasswordView, typePassword, untilLoggedIn } from '../tools/login-screen';
import { openingsOf } from '../tools/openings';

/**
 * Tells the compiler about the list that watchCaptures() puts on the window.
 */
declare global {
  interface Window {
    /** Every track that the page ever got from a camera, a microphone or a screen, and its copies. */
    captured: MediaStreamTrack[];
  }
}

/** Simulates camera, microphone and screen, and allows their use without asking. */
const DEVICES = [
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  '--autoplay-policy=no-user-gesture-required',
];

/**
 * The page acts for the person, and the uid is how the other pages and the conversations know
 * them.
 */
interface Person {
  uid: string;
  page: Page;
}

let server: RunningServer;
let browser: Browser;
let zhang: Person;
let li: Person;
let wang: Person;

/** Keeps what the page captures, and copies, so that a test can see whether all of it was let go. */
function watchCaptures(): void {
  // This runs again on each load of the page, so after a reload the list starts empty.
  window.captured = [];
  const devices = navigator.mediaDevices;
  for (const name of ['getUserMedia', 'getDisplayMedia'] as const) {
    // The original is bound to its object before it is replaced, since the browser refuses the
    // method without it. A capture that is refused throws before anything is noted.
    const capture = devices[name].bind(devices);
    devices[name] = async (options) => {
      const stream = await capture(options);
      window.captured.push(...stream.getTracks());
      return stream;
    };
  }
  // A copy of a track stays live when the original is stopped, so copies have to be watched too.
  const { clone } = MediaStreamTrack.prototype;
  MediaStreamTrack.prototype.clone = function copy() {
    const track = clone.call(this);
    window.captured.push(track);
    return track;
  };
}

/** Lets a page believe that so much time has passed. */
const pass = ({ page }: Pick<Person, 'page'>, seconds: number) =>
  page.clock.fastForward(seconds * 1000);

/**
 * Waits for three things in turn: the login, a filled list of conversations, and a listener for
 * new meetings. A call that comes earlier might meet a page that isn't ready for it.
 */
async function canBeCalled(page: Page): Promise<void> {
  await untilLoggedIn(page);
  await page.waitForFunction(() => globalThis.__zxImStore__?.state.session.sessionList.length);
  // Each try moves the page's clock three seconds on, so that timers of the start fire without
  // real waiting.
  const isReady = async () => {
    await pass({ page }, 3);
    return page.evaluate(() => Boolean(globalThis.__mainEvent__?.get('createConference')?.length));
  };
  await vi.waitUntil(isReady);
}

/** What a small screen leaves of a page that is zoomed. Every button has to be in reach. */
const SMALL = { width: 640, height: 440 };

/**
 * Fails unless the libraries that a deployment's conference library needs are there when it loads.
 */
const NEEDS = `if (!io.Manager || !adapter.browserDetails) throw new Error('Something is missing');`;

/**
 * Opens a page in a context of its own, so that logins and storage of the three don't mix. The
 * clock and the init scripts must be in place before goto(), because the client's scripts may keep
 * references to timers and devices as they load.
 */
async function open(account: string, viewport?: typeof SMALL): Promise<Person> {
  const context = await browser.newContext({ viewport });
  // Puts the check in front of the real library. If something is missing, the error stops the
  // script before the library's code runs.
  await context.route('**/owt.js?*', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: `${NEEDS}\n${await response.text()}` });
  });
  const page = await context.newPage();
  await page.clock.install();
  // Timers otherwise run in a worker, where the test's clock doesn't reach them.
  await page.addInitScript(() => Reflect.deleteProperty(window, 'Worker'));
  await page.addInitScript(watchCaptures);
  await page.goto(server.address);
  await showPasswordView(page);
  await typePassword(page, account);
  await canBeCalled(page);
  const uid = await page.evaluate(() =>
    String(globalThis.__zxMainStore__?.state.loginInfo.loginInfo.get('uid')),
  );
  return { page, uid };
}

beforeAll(async () => {
  server = await startServer();
  browser = await chromium.launch({ executablePath: findBrowser(), args: DEVICES });
  // The three log in side by side. One of them gets the small screen, so the tests click his
  // buttons under that condition throughout.
  [zhang, li, wang] = await Promise.all([
    open('zhangsan'),
    open('lisi', SMALL),
    open('wangxiaoming'),
  ]);
});
// If the set-up failed halfway, either may be missing.
afterAll(async () => {
  await browser?.close();
  await server?.close();
});

/**
 * Sends the event on which the client starts a meeting, in the caller's own page. The session is a
 * person's uid or a group's id. The media is '1' for a voice meeting and '2' for one with cameras.
 */
async function call(person: Person, sessionId: string, media: string): Promise<void> {
  // Two calls within half a second would count as a double click.
  await pass(person, 1);
  await person.page.evaluate(
    (wanted) => globalThis.__mainEvent__?.emit('createConference', wanted),
    { sessionId, media },
  );
}

const meeting = ({ page }: Person) => page.locator('.panel-conference');
/**
 * True if the focus lies on the box or anywhere inside it.
 */
const hasKeys = (box: Locator) =>
  box.evaluate((element) => element.contains(document.activeElement));
/**
 * The name must match exactly, so a button whose longer name merely contains the word isn't taken
 * for it.
 */
const button = ({ page }: Person, name: string) => page.getByRole('button', { name, exact: true });

/** What a person knows of another one in the meeting. */
const stateOf = ({ page }: Person, { uid }: Person) =>
  page.evaluate(
    (uid) => ({
      ...globalThis.__zxImStore__?.state.conference.users.find((user) => user.uid === uid),
    }),
    uid,
  );

/** How many pictures have come from somebody's camera or screen. */
const pictures = ({ page }: Person, uid: string, field: 'stream_id' | 'screen_stream_id') =>
  page.evaluate(
    ([uid, field]) => {
      // Gives 0 as long as the person, the stream, its video element or its first picture is
      // missing. Callers can therefore ask before the stream exists.
      const { users } = globalThis.__zxImStore__?.state.conference ?? {};
      const id = users?.find((user) => user.uid === uid)?.[field];
      const element = document.querySelector<HTMLVideoElement>(`video[data-id="${id}"]`);
      return element?.videoWidth ? element.getVideoPlaybackQuality().totalVideoFrames : 0;
    },
    [uid, field] as const,
  );

/** Waits until more and more pictures come. */
async function sees(person: Person, { uid }: Person, what: 'camera' | 'screen' = 'camera') {
  const count = () => pictures(person, uid, what === 'camera' ? 'stream_id' : 'screen_stream_id');
  // A single picture could be a frozen one, so more than five new ones must come. From 40 the
  // count has to reach at least 46, and from 0 at least 6.
  const before = await count();
  await expect.poll(count).toBeGreaterThan(before + 5);
}

/** Waits for a sound in what comes from the others. */
const hears = ({ page }: Person) =>
  page.evaluate(async () => {
    const context = new AudioContext();
    // A context may begin suspended, and a suspended one would deliver silence.
    await context.resume();
    const samples = new Uint8Array(1024);
    // Looks for the mixed sound of the others up to 600 times, 50 ms apart, which gives the
    // element about half a minute to appear.
    for (let look = 0; look < 600; look++) {
      const element = document.querySelector<HTMLVideoElement>('video[data-id="mix"]');
      if (element?.srcObject instanceof MediaStream) {
        const analyser = context.createAnalyser();
        context.createMediaStreamSource(element.srcObject).connect(analyser);
        // Listens for about six seconds, 300 times 20 ms, and then looks the element up anew, in
        // case its stream has been replaced meanwhile.
        for (let turn = 0; turn < 300; turn++) {
          await new Promise((done) => setTimeout(done, 20));
          analyser.getByteTimeDomainData(samples);
          // Silence is 128 in these samples. 133 is five away and counts as sound, 132 doesn't.
          // Sound in a muted element gives false, because nobody would hear it.
          if (samples.some((sample) => Math.abs(sample - 128) > 4)) return !element.muted;
        }
      }
      await new Promise((done) => setTimeout(done, 50));
    }
    return false;
  });

/**
 * The conversation's last message as JSON text, so that a test can search it for the kind of line.
 * Without a message the result is undefined.
 */
const lastLine = ({ page }: Person, sessionId: string) =>
  page.evaluate((id) => {
    const { session } = globalThis.__zxImStore__?.state ?? {};
    return JSON.stringify(session?.sessionInfo.get(id)?.msg);
  }, sessionId);

/** How long the last meeting of a conversation was, as the conversation says. */
async function secondsHeld(person: Person, sessionId: string): Promise<number> {
  // The line holds hours, minutes and seconds apart: "0", "1" and "5" make 0 + 60 + 5 = 65. If the
  // last line isn't the end of a meeting, the result is NaN, which isn't greater than 0, so a poll
  // goes on waiting.
  const told = /"conferenceEnd".*"h":"(\d+)","m":"(\d+)","s":"(\d+)"/;
  const [, h, m, s] = told.exec(await lastLine(person, sessionId)) ?? [];
  return Number(h) * 3600 + Number(m) * 60 + Number(s);
}

/**
 * One live track is enough, be it an original or a copy. A stopped one reports "ended".
 */
const isCapturing = ({ page }: Person) =>
  page.evaluate(() => window.captured.some(({ readyState }) => readyState === 'live'));

/** Waits until nothing is left of a meeting: no window, no popup, no ring, no camera. */
async function isAtRest(person: Person): Promise<void> {
  const { page } = person;
  // The audio elements are the ringing; the two classes are the meeting's window and the
  // invitation.
  const left = page.locator('.panel-conference, .conference-receive, audio');
  await expect.poll(() => left.count()).toBe(0);
  await expect.poll(() => isCapturing(person)).toBe(false);
  // From here on this page can call, and be called.
  await page.waitForFunction(() => !globalThis.__zxImStore__?.state.conference.roomId);
}

// Also a check in its own right: a test whose meeting leaves a ring or a camera behind fails here.
afterEach(async () => {
  await Promise.all([zhang, li, wang].map(isAtRest));
});

async function hangUp(person: Person): Promise<void> {
  // The conversation keeps whole seconds, so the meeting must last a while for everybody.
  await Promise.all([zhang, li, wang].map((one) => pass(one, 2)));
  // The first button asks back, and the second confirms.
  await button(person, '挂断').click();
  await button(person, '确定').click();
}

test('two people see and hear each other, share a screen, and the conversation keeps how long', async () => {
  await call(zhang, li.uid, '2');
  await button(li, '接听').click();
  // Both directions are checked at once, picture and sound, since one can work without the other.
  await Promise.all([
    sees(zhang, li),
    sees(li, zhang),
    expect(hears(zhang)).resolves.toBe(true),
    expect(hears(li)).resolves.toBe(true),
  ]);

  await button(li, '开启共享').click();
  // A shared screen is a stream of its own beside the camera, with its own id.
  await sees(zhang, li, 'screen');
  await button(li, '静音').click();
  // Muting must not end the sharing, so both fields are compared together, as the other side sees
  // them.
  await expect.poll(() => stateOf(zhang, li)).toMatchObject({ mic: '0', screen: '1' });
  await button(li, '结束共享').click();
  await expect.poll(() => stateOf(zhang, li)).toMatchObject({ screen: '0' });

  await hangUp(zhang);
  await Promise.all([
    meeting(zhang).waitFor({ state: 'detached' }),
    meeting(li).waitFor({ state: 'detached' }),
  ]);
  // Each side files the call under the other one's uid, so both conversations are looked at.
  for (const [person, other] of [
    [zhang, li],
    [li, zhang],
  ] as const) {
    await expect.poll(() => secondsHeld(person, other.uid)).toBeGreaterThan(0);
  }
});

test('a call whose answers get lost comes about all the same, and nobody goes on ringing', async () => {
  // Arranged before the call, so that it strikes the request that creates the meeting.
  server.lose('im/conference/create');
  await call(zhang, li.uid, '1');
  await meeting(zhang).waitFor({ state: 'attached' });
  await button(li, '接听').waitFor();
  // The browser itself repeats the first.
  server.lose('im/conference/action', 'request');
  server.lose('im/conference/action', 'request');
  await button(li, '接听').click();
  // Each look moves both clocks on by two seconds, so whatever the pages try again after a pause
  // comes soon. The start time is set once the meeting is connected.
  const isConnected = async () => {
    await Promise.all([zhang, li].map((one) => pass(one, 2)));
    return zhang.page.evaluate(() => globalThis.__zxImStore__?.state.conference.startTime);
  };
  await expect.poll(isConnected).toBeGreaterThan(0);
  // The caller's ringing tone must have ended with the connection.
  await expect.poll(() => zhang.page.locator('audio[src*="conference.mp3"]').count()).toBe(0);
  await hangUp(zhang);
  await meeting(li).waitFor({ state: 'detached' });
});

test('a call that is answered over open dialogs lies in front of them, and has the keys until it ends', async () => {
  const { page } = zhang;
  // Takes the first known way to open the preferences. If there were none, the wait for the dialog
  // would fail.
  const openPreferences = openingsOf(() => page, '').preferences?.[0];
  await openPreferences?.();
  const dialog = page.getByRole('dialog').last();
  await dialog.waitFor();
  await call(li, zhang.uid, '1');
  await button(zhang, '接听').click();
  await expect.poll(() => hasKeys(meeting(zhang))).toBe(true);
  expect(await hears(zhang)).toBe(true);
  // Reached by the mouse.
  await button(zhang, '静音').click();
  await expect.poll(() => stateOf(li, zhang)).toMatchObject({ mic: '0' });

  // A minimised meeting gives the keys back to the dialog beneath. Restored and then ended, it
  // must give them back once more.
  await page.getByTitle('最小化', { exact: true }).click();
  await expect.poll(() => hasKeys(dialog)).toBe(true);
  await page.getByRole('region', { name: '语音会议' }).getByTitle('还原').click();
  await hangUp(zhang);
  await meeting(zhang).waitFor({ state: 'detached' });
  await expect.poll(() => hasKeys(dialog)).toBe(true);
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

test('a meeting goes on when a third declines or does not answer, and who calls finds it busy', async () => {
  await call(zhang, li.uid, '1');
  await button(li, '接听').click();
  expect(await hears(zhang)).toBe(true);

  // Invites through the host's page, as the meeting is already running there.
  const invite = ({ uid }: Person) =>
    zhang.page.evaluate(
      (invited) => globalThis.__zxImStore__?.action.conference.addMemberList([invited]),
      uid,
    );
  /** Somebody who has left a meeting, or hasn't joined it, stays in its list for a moment. */
  const leavesTheList = async (status: string) => {
    await expect.poll(() => stateOf(zhang, wang)).toMatchObject({ status });
    await pass(zhang, 3);
    await expect.poll(() => stateOf(zhang, wang)).toEqual({});
  };
  await invite(wang);
  await button(wang, '拒绝').click();
  await leavesTheList('5');
  await invite(wang);
  // The invitation must have arrived before the server lets it run out.
  await button(wang, '接听').waitFor();
  server.giveUp(wang.uid);
  await expect.poll(() => lastLine(wang, zhang.uid)).toContain('conferenceTimeout');
  await leavesTheList('4');

  // The host is in a meeting, so this caller's window opens, closes again within three seconds,
  // and nothing rings at the host. The running meeting keeps its other member.
  await call(wang, zhang.uid, '1');
  await meeting(wang).waitFor({ state: 'attached' });
  await pass(wang, 3);
  await meeting(wang).waitFor({ state: 'detached' });
  expect(await button(zhang, '接听').count()).toBe(0);
  expect(await meeting(li).count()).toBe(1);

  await hangUp(li);
  await meeting(zhang).waitFor({ state: 'detached' });
});

test('a group meets, one leaves earlier, and the group keeps how long each was there', async () => {
  const everybody = [zhang, li, wang];
  // The group's id is looked up by its title in the caller's list of conversations.
  const group = await zhang.page.evaluate(() => {
    const { sessionInfo } = globalThis.__zxImStore__?.state.session ?? {};
    return [...(sessionInfo?.values() ?? [])].find(({ title }) => title === '桌面端项目组')?.id;
  });
  await call(zhang, String(group), '2');
  // A group call first asks whom to invite; a call to one person doesn't.
  const chooser = zhang.page.getByRole('dialog');
  await chooser.getByText('李四').first().click();
  await chooser.getByText('王小明').first().click();
  await button(zhang, '确定').click();
  await Promise.all([li, wang].map((person) => button(person, '接听').click()));
  // Three people with two others each make six pairs, and each must get moving pictures.
  await Promise.all(
    everybody.flatMap((person) =>
      everybody.filter((other) => other !== person).map((other) => sees(person, other)),
    ),
  );

  await hangUp(wang);
  // Who leaves early finds the length in the group at once, while the meeting goes on for the
  // other two.
  await expect.poll(() => secondsHeld(wang, String(group))).toBeGreaterThan(0);
  await expect.poll(() => stateOf(zhang, wang)).toMatchObject({ status: '6' });
  await Promise.all([sees(zhang, li), sees(li, zhang)]);
  await hangUp(zhang);
  await expect.poll(() => secondsHeld(zhang, String(group))).toBeGreaterThan(0);
  // The last one left didn't hang up himself; his meeting ends with the other's, and is kept as
  // well.
  await expect.poll(() => secondsHeld(li, String(group))).toBeGreaterThan(0);
});

test('who loses the page in the middle of a meeting comes back to it', async () => {
  await call(zhang, li.uid, '2');
  await button(li, '接听').click();
  await sees(zhang, li);
  // The reload takes the page's state and its streams away, while the other person stays in the
  // meeting. The page must get ready again before it can offer the way back.
  await zhang.page.reload();
  await canBeCalled(zhang.page);
  await zhang.page.getByText('您有正在进行中的会议，请确定是否现在加入？').waitFor();
  await button(zhang, '确定').click();
  await Promise.all([sees(li, zhang), sees(zhang, li)]);
  await hangUp(li);
  await expect.poll(() => lastLine(zhang, li.uid)).toContain('conferenceEnd');
  await expect.poll(() => lastLine(li, zhang.uid)).toContain('conferenceEnd');
});

test('who may not use the microphone is told so, and the caller is released', async () => {
  await li.page.evaluate(() => {
    const devices = navigator.mediaDevices;
    const { getUserMedia } = devices;
    // Refuses once: the first request puts the former function back before it throws, so later
    // tests have a microphone again and captures are still watched.
    devices.getUserMedia = async () => {
      devices.getUserMedia = getUserMedia;
      throw new DOMException('Permission denied', 'NotAllowedError');
    };
  });
  await call(zhang, li.uid, '1');
  await button(li, '接听').click();
  await li.page.getByText('会议发起失败：应用未被授权麦克风的访问权限').waitFor();
  // The message stays for a moment, and the clock helps the window to close. The caller's window
  // must then go without a click.
  await pass(li, 3);
  await meeting(li).waitFor({ state: 'detached' });
  await meeting(zhang).waitFor({ state: 'detached' });
});

test('who is refused hears of it, and nobody goes on ringing', async () => {
  await call(zhang, wang.uid, '1');
  await button(wang, '拒绝').click();
  // Both conversations must say that the call was refused, the caller's and the other's.
  await expect.poll(() => lastLine(zhang, wang.uid)).toContain('conferenceReject');
  await expect.poll(() => lastLine(wang, zhang.uid)).toContain('conferenceReject');
});

test('two who call each other in the same moment meet, and neither waits for the other', async () => {
  await Promise.all([call(zhang, li.uid, '1'), call(li, zhang.uid, '1')]);
  // Which of the two gets the invitation isn't settled, so the first whose button appears answers.
  // The other's wait may run out later; Promise.any() ignores it.
  const answer = await Promise.any(
    [zhang, li].map(async (person) => {
      await button(person, '接听').waitFor();
      return person;
    }),
  );
  await button(answer, '接听').click();
  await Promise.all([
    expect(hears(zhang)).resolves.toBe(true),
    expect(hears(li)).resolves.toBe(true),
  ]);
  await hangUp(zhang);
});

test('who does not answer finds the call in the conversation, and so does the caller', async () => {
  await call(wang, zhang.uid, '1');
  await button(zhang, '接听').waitFor();
  // Reloads while it rings. The invitation must come back with the page, since the call is still
  // open.
  await zhang.page.reload();
  await canBeCalled(zhang.page);
  await button(zhang, '接听').waitFor();
  // The server ends the waiting now, so the test needn't sit through it.
  server.giveUp(zhang.uid);
  await expect.poll(() => lastLine(wang, zhang.uid)).toContain('conferenceTimeout');
  await expect.poll(() => lastLine(zhang, wang.uid)).toContain('conferenceTimeout');
});

test('a camera that is pulled out is off for all, and on again once it is back', async () => {
  await call(zhang, li.uid, '2');
  await button(li, '接听').click();
  await sees(zhang, li);
  await li.page.evaluate(() => {
    // Copies are in the list too, so no part of the page keeps a working picture.
    for (const track of window.captured.filter(({ kind }) => kind === 'video')) {
      track.stop();
      // The browser sends no "ended" event for a track that the page stops itself.
      track.dispatchEvent(new Event('ended'));
    }
  });
  // The loss is confined to the camera: the microphone stays on, and this person still sees and is
  // heard.
  await expect.poll(() => stateOf(zhang, li)).toMatchObject({ camera: '0', mic: '1' });
  await sees(li, zhang);
  expect(await hears(zhang)).toBe(true);

  // Muted before the camera returns, which shows that switching the camera on doesn't switch the
  // microphone on with it.
  await button(li, '静音').click();
  await button(li, '开启视频').click();
  await expect.poll(() => stateOf(zhang, li)).toMatchObject({ camera: '1', mic: '0' });
  await sees(zhang, li);
  await hangUp(li);
});

test('ten seconds without a line harm no meeting, two minutes end it and every ring', async () => {
  const people = [zhang, li, wang];
  await call(zhang, wang.uid, '2');
  await button(wang, '接听').click();
  await sees(zhang, wang);
  // A third is invited and left ringing, so that the outages meet both a running meeting and an
  // open invitation.
  await zhang.page.evaluate(
    (uid) => globalThis.__zxImStore__?.action.conference.addMemberList([uid]),
    li.uid,
  );
  await button(li, '接听').waitFor();

  // Time is moved on once a page has noticed that the line is gone. Otherwise the seconds would
  // pass while it still believed itself connected.
  const outlast = (seconds: number) =>
    Promise.all(
      people.map(async (person) => {
        await person.page.waitForFunction(() => !globalThis.__mainIo__?.login.isLoggedOn);
        await pass(person, seconds);
      }),
    );
  const comeBack = server.goOffline();
  await outlast(10);
  comeBack();
  // All three must be logged on again before the test looks at the meeting.
  await Promise.all(
    people.map(({ page }) => page.waitForFunction(() => globalThis.__mainIo__?.login.isLoggedOn)),
  );
  // A change that reaches the other side proves that the meeting still works, not just that its
  // window is open.
  await button(wang, '静音').click();
  await expect.poll(() => stateOf(zhang, wang)).toMatchObject({ camera: '1', mic: '0' });
  await sees(zhang, wang);
  expect(await button(li, '接听').count()).toBe(1);

  const comeBackLate = server.goOffline();
  await outlast(120);
  // Checked while the server is still away, so each page has to end its meeting or ring without
  // being told.
  await Promise.all(people.map(isAtRest));
  comeBackLate();
  // Once the line is back, the conversations catch up: the two who met find an end, and the one
  // who was merely rung finds a cancelled call.
  await expect.poll(() => lastLine(zhang, wang.uid)).toContain('conferenceEnd');
  await expect.poll(() => lastLine(wang, zhang.uid)).toContain('conferenceEnd');
  await expect.poll(() => lastLine(li, zhang.uid)).toContain('conferenceCancel');
});
