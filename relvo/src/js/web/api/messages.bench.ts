import { Worker } from 'node:worker_threads';
import connect from 'socket.io-client';
import type { Bench } from '../../../../../scripts/bench';
import { type InitSockets, init } from '../../entry';
import type { PlainRecord } from '../../types';
import { encode } from '../data-handle/msg-analysis';
import type { Link } from '../data-handle/socket';
import { msg } from '../protocol/single';

const IN_FLIGHT = [64, 1000];
const MESSAGES = 4000;
const ROUNDS = 9;
const PUSHES = 1000;

/** Answers every message at once, on a thread of its own: what is left to measure is the client. */
const ECHO = `
  const { parentPort } = require('node:worker_threads');
  const { Server } = require('socket.io');
  const server = new Server({ allowEIO3: true, transports: ['websocket'] });
  const res = { err_code: '0', err_msg: '', trans_id: '0123456789ABCDEF0123456789ABCDEF' };
  const answer = { res, srvMsgId: '7203118827331584001', msgTime: '1700000000', msgOrder: '7', totalUserNum: '2' };
  server.on('connection', (socket) => socket.onAny((...args) => args.at(-1)(answer)));
  server.listen(0);
  parentPort.postMessage(server.httpServer.address().port);
`;

/** Messages per second when a fixed number is always under way. */
async function rate(inFlight: number, send: () => Promise<unknown>): Promise<number> {
  let left = MESSAGES;
  const start = performance.now();
  const keepSending = async () => {
    while (left-- > 0) await send();
  };
  await Promise.all(Array.from({ length: inFlight }, keepSending));
  return (MESSAGES / (performance.now() - start)) * 1000;
}

const notice = {
  from_app_id: '1',
  srv_msg_id: '7203118827331584001',
  push_msg: JSON.stringify({
    protocol: '1003',
    content: { srv_msg_id: '7203118827331584000', msg_content: JSON.stringify(encode('Hello')) },
  }),
};

/** Milliseconds for one notice that every event of its command looks at. */
async function noticeTime(io: InitSockets, link: Link): Promise<number> {
  io.ReOn(link);
  let heard = 0;
  io.application.ToMsgNotice.on(() => {
    heard += 1;
  });
  const { transport } = Reflect.get(link.io, 'engine');
  const start = performance.now();
  for (let n = 0; n < PUSHES; n += 1) transport.onData(`42${JSON.stringify(['10012', notice])}`);
  while (heard < PUSHES) await new Promise(setImmediate);
  return (performance.now() - start) / PUSHES;
}

const bench: Bench = async () => {
  const worker = new Worker(ECHO, { eval: true });
  const port = await new Promise((resolve) => worker.once('message', resolve));
  const address = `http://127.0.0.1:${port}`;

  const io = init();
  io.ws(address);
  const link = connect(address, { transports: ['websocket'], forceNew: true });
  await new Promise((done) => link.once('connect', done));

  const message = { to_uid: '369504626410474', msg: 'See you at ten.', cli_msg_id: '1' };
  const record: PlainRecord = msg.interface(message);
  const figures = [];
  for (const inFlight of IN_FLIGHT) {
    const own: number[] = [];
    const bare: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      bare.push(
        await rate(inFlight, () => new Promise((done) => link.emit(msg.key, record, done))),
      );
      own.push(await rate(inFlight, () => io.single.GoMsg(message)));
    }
    figures.push({
      name: `messages sent, ${inFlight} at a time, beside the bare client`,
      measured: Math.max(...own),
      yardstick: Math.max(...bare),
      unit: 'per second',
      atLeast: 0.7,
    });
  }
  const perNotice = await noticeTime(io, link);
  link.close();
  io.close();
  await worker.terminate();
  return [
    ...figures,
    {
      name: 'an application notice through all its events',
      measured: perNotice,
      yardstick: 1,
      unit: 'ms',
      atMost: 1,
    },
  ];
};

export default bench;
