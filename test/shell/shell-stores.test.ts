/*
 * Calls the actions of the page's main store without going through the interface and checks the
 * state, the answers and the disk. inStore turns a function into text and evaluates it in the page
 * with the store and one argument that has gone through JSON. Such a function can't see the test's
 * variables, and its result must be serialisable, which is why maps become arrays or plain
 * objects. The phone is a second login of the same account, whose requests must show up in this
 * page's state; soon repeats a check until they do.
 */
import { readFileSync, rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SAMPLE } from '../../server/index';
import { type Person, startTestServer, type TestServer } from '../../server/testing';
import type { MainStore } from '../../varnet/main/store';
import { type LoginScreen, startLoggedIn } from '../tools/login-screen';

let server: TestServer;
let screen: LoginScreen;
let page: Page;
/** The same user at another device. */
let phone: Person;

beforeAll(async () => {
  server = await startTestServer();
  screen = await startLoggedIn(server);
  page = screen.page;
  phone = await server.login(SAMPLE.account, 'phone', '3');
});
afterAll(async () => {
  await screen?.client.close();
  await server?.close();
});

/** Runs in the page, on its store. */
const inStore = <Argument, Value>(
  use: (store: MainStore, argument: Argument) => Value,
  argument?: Argument,
): Promise<Awaited<Value>> =>
  page.evaluate(`(${use})(window.__zxMainStore__, ${JSON.stringify(argument)})`) as Promise<
    Awaited<Value>
  >;

const soon = (check: () => Promise<unknown>) => vi.waitFor(check);

test('an uploaded file is found under its addresses, and its download is remembered', async () => {
  const { fid, answers } = await inStore(async ({ action: { file } }) => {
    const upload = await file.sendFile({ file: new File(['hello'], 'a.txt') });
    const id = String(upload.fid);
    const { url = '' } = await file.getFile({ fid: id });
    // Three ways to the same file: the answer of the upload, a lookup by fid, and the address the
    // store gives for that fid. All must yield 'hello'.
    const addresses = [String(upload.url), url, file.getFileUrlByFid(id)];
    const contents = addresses.map(async (address) => (await fetch(address)).text());
    return { fid: id, answers: await Promise.all(contents) };
  });
  expect(answers).toEqual(['hello', 'hello', 'hello']);

  const folder = () => inStore(({ state }) => state.loginInfo.loginInfo.get('downloadPath'));
  // The folder may not be in the state yet, and without it the address below would carry the word
  // 'undefined'.
  await soon(async () => expect(await folder()).toBeTruthy());
  const place = encodeURIComponent(String(await folder()));
  const source = await inStore(({ action }, id) => action.file.getFileUrlByFid(id), fid);
  await page.evaluate(
    (url) => window._zx_funs?.downloadURL(url),
    `${source}#fid=${fid}&path=${place}`,
  );
  // Spreading gives a plain object, and {} while nothing is recorded, so the check fails and is
  // tried again instead of breaking.
  const download = () => inStore(({ state }, id) => ({ ...state.file.downloadInfo.get(id) }), fid);
  await soon(async () => expect(await download()).toMatchObject({ exist: true, totalBytes: 5 }));
  const { savePath = '' } = await download();
  expect(readFileSync(savePath, 'utf8')).toBe('hello');

  // The record must outlive both the file and the store's own state: savePath comes back, but
  // exist is now false.
  rmSync(savePath);
  // As after a logout: the host knows what was downloaded.
  await inStore(({ action }) => action.file.destroy());
  await soon(async () => expect(await download()).toMatchObject({ savePath, exist: false }));
});

test('a new picture of the user can be seen at once', async () => {
  const seen = await inStore(async ({ action }) => {
    const canvas = new OffscreenCanvas(40, 40);
    canvas.getContext('2d')?.fillRect(0, 0, 40, 40);
    // A real PNG, since decoding what the returned address holds rejects when it is no image.
    const file = new File([await canvas.convertToBlob()], 'me.png', { type: 'image/png' });
    const answer = await action.file.sendAvatar({ file });
    return (await createImageBitmap(await (await fetch(String(answer.url))).blob())).width;
  });
  expect(seen).toBe(40);
});

test('what the user does at another device shows here', async () => {
  const train = () =>
    inStore(({ state: { msgTrain } }) => ({
      classes: msgTrain.convGroup.list.map((one) => one.ui_name),
      isLater: msgTrain.items.find(({ key }) => key === 'todo')?.active,
      followed: [...msgTrain.followUsers.keys()],
    }));
  // Waits for the first lists, so that what follows is seen as a change and not as the initial
  // load.
  await soon(async () => expect((await train()).classes).toContain('未分组'));
  await phone.post('dealLater/complete');
  await soon(async () => expect((await train()).isLater).toBe(false));

  const classifies = [{ id: '1700000000000', name: '客户', isShow: 1, conversations: [] }];
  const value = JSON.stringify({ classifies });
  const [colleague] = server.world.users.keys();
  await phone.post('gointerface/setConfByKeys', {
    conf_datas: [{ key: 'conversation_classify', value }],
  });
  await phone.post('dealLater/add', { conv_id: colleague, conv_type: '1', msg: {} });
  await phone.post('gointerface/client/follow/set', { target_uid: colleague, target_cid: '1' });
  // Extra entries and their order don't matter, but all three changes must have arrived in the
  // same reading.
  await soon(async () =>
    expect(await train()).toEqual({
      classes: expect.arrayContaining(['全部', '客户']),
      isLater: true,
      followed: expect.arrayContaining([colleague]),
    }),
  );
});

test('classes and quick replies are saved with the newest digest', async () => {
  const saved = await inStore(async ({ action: { msgTrain }, state }) => {
    const made = await msgTrain.addConvCls('项目');
    const isKnown = () => state.msgTrain.convGroup.list.some(({ ui_name }) => ui_name === '项目');
    // The rename waits until the state lists the new class. This loop runs in the page and has no
    // limit of its own; the test's time limit covers it.
    while (!isKnown()) await new Promise((resolve) => setTimeout(resolve, 20));
    const renamed = made && (await msgTrain.updateConvCls(made.id, { name: '大项目' }));
    await msgTrain.getQuickReplyConf();
    // Two saves in a row: the second has to succeed on top of the first and not replace it.
    const first = await msgTrain.addQuickReply('马上到', '1');
    const second = await msgTrain.addQuickReply('稍等', '1');
    const [group] = state.msgTrain.quickReplyConf.value.classifys ?? [];
    const texts = group?.replys.map(({ txt }) => txt);
    // The group may have had replies before, so only the last two are compared.
    return { renamed, first, second, texts: texts?.slice(-2) };
  });
  const isSaved = { isOk: true, errMsg: '' };
  expect(saved).toEqual({
    renamed: true,
    first: isSaved,
    second: isSaved,
    texts: ['马上到', '稍等'],
  });
});
