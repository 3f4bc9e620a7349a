/*
 * Runs the colleagues against a real test server with their times cut to almost nothing. A
 * logged-in person writes through `write`, and the tests watch for the read notice and the answer,
 * or check that neither the conversation nor its sender changes. The server and its one login are
 * shared by the tests, so messages of earlier tests stay in the world. The last test calls
 * `answersTo` directly and needs no socket.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { SAMPLE } from '../index';
import { type Fields, type Person, startTestServer, type TestServer } from '../testing';
import { answersTo } from './answers';

let server: TestServer;
let zhang: Person;

beforeAll(async () => {
  // As a pace, 0.001 turns a look of at most 3500 ms into 3.5 ms.
  server = await startTestServer({ colleagues: 0.001 });
  zhang = await server.login(SAMPLE.account);
});
afterAll(() => server.close());

const uidOf = (account: string) =>
  [...server.world.users.values()].find((user) => user.account === account)?.uid ?? '';

const write = (to_uid: string, type: string, item: Fields) =>
  zhang.ask('10000', { to_uid, msg_type: type, msg: JSON.stringify({ dt: [item] }) });

it('lets somebody who is written to read the message and answer it', async () => {
  const to = uidOf('wuting');
  // Both listeners are set up before the write, or a quick push could pass unheard.
  const read = zhang.next('10004');
  // Others may write meanwhile, as they do.
  const answered = new Promise<void>((done) => {
    zhang.socket.on('10001', (push: Fields) => push.from_uid === to && done());
  });
  const { srv_msg_id } = await write(to, '1', { txt: { v: '在吗？' } });
  expect(await read).toMatchObject({ srv_msg_id, read_id: to });
  await answered;
});

it('leaves the answer to who has logged in, also when he has gone again', async () => {
  const li = await server.login('lisi');
  // The login alone marks him as seen, so being offline does not bring the automatic answers back.
  li.socket.disconnect();
  await write(li.uid, '1', { txt: { v: '在吗？' } });
  // An answer that must not come gives no event to await, so the test lets time pass.
  await new Promise((done) => setTimeout(done, 60));
  const { messages } =
    [...server.world.conversations.values()].find(
      ({ kind, ids }) => kind === '1' && ids.includes(li.uid) && ids.includes(zhang.uid),
    ) ?? {};
  expect(messages?.at(-1)?.from).toBe(zhang.uid);
});

it.each([
  ['1', '明天的会议几点？', '王小明', /点|时间/],
  ['1', 'Could you review this, please?', 'Noah Fischer', /sure|course/i],
  ['1', '谢谢！', 'Emma Brown', /welcome|time|problem/i],
  ['13', '回归清单.csv', '李四', /收到|下载/],
  ['7', '', 'Emma Brown', /way|minutes/],
])('answers a message of type %s “%s” to the point', (type, words, answerer, expected) => {
  // One answer is picked at random when running, so every candidate has to fit.
  for (const answer of answersTo({ type, words, answerer, isBot: false })) {
    expect(answer.join(' ')).toMatch(expected);
  }
});
