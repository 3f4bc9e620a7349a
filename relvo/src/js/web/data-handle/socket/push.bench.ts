/*
 * Compares pushes that go through `Notice` with the same pushes on a bare Socket.IO client, in
 * time and in the heap they leave behind. Each side has its own link to one server. The packets
 * are fed into the transports directly, in alternating rounds, and the heap is measured once the
 * rounds are over.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { startServer } from 'server';
import connect from 'socket.io-client';
import type { Bench } from '../../../../../../scripts/bench';
import { InitSockets } from '../../../entry';
import type { Rec } from '../../../types';
import { socketSymbol } from '../main';
import { Notice, type NoticeOn } from '../notice';
import type { Link } from './index';

const PUSHES = 10_000;
const ROUNDS = 5;

setFlagsFromString('--expose_gc');
/**
 * A flag set while Node runs only shows in contexts created afterwards, so `gc` is fetched from a
 * new one.
 */
const collectGarbage: () => void = runInNewContext('gc');

/**
 * The field names are in camel case, so renaming them is part of the measured work: `fnData` below
 * finds `pushMsg` as `push_msg`.
 */
const packet = `42${JSON.stringify([
  '10001',
  {
    fromUid: '369504626410473',
    toUid: '369504626410474',
    srvMsgId: '7203118827331584001',
    pushMsg: JSON.stringify({ dt: [{ txt: { v: 'See you at ten.' } }], r: { type: '1' } }),
  },
])}`;

/** Feeds the pushes in as if they had just come off the wire, and waits for the last listener. */
async function time(link: Link, heard: () => number): Promise<number> {
  const { transport } = Reflect.get(link.io, 'engine');
  // The counters run on through all rounds, so each round waits for its own 10,000 on top of what
  // was heard before.
  const before = heard();
  const start = performance.now();
  for (let index = 0; index < PUSHES; index += 1) transport.onData(packet);
  while (heard() < before + PUSHES) await new Promise(setImmediate);
  return performance.now() - start;
}

const heapAfter = async (run: () => Promise<unknown>): Promise<number> => {
  await run();
  collectGarbage();
  return process.memoryUsage().heapUsed / 1e6;
};

/**
 * The shortest round is the one least disturbed by other work of the machine.
 */
const best = (times: number[]) => Math.min(...times);

const bench: Bench = async () => {
  const server = await startServer();
  const open = async () => {
    const link = connect(server.address, { transports: ['websocket'], forceNew: true });
    await new Promise((done) => link.once('connect', done));
    return link;
  };

  let heardBare = 0;
  const bare = await open();
  bare.on('10001', () => {
    heardBare += 1;
  });

  let heard = 0;
  const io = new InitSockets();
  const self = {} as { ToPush: NoticeOn };
  const fnData = (push: Rec) => ({ ...push, push_msg: JSON.parse(String(push.push_msg)) });
  const monitor = [{ name: 'ToPush', protocol: { key: '10001', fnData }, explain: '' }];
  // `SocketLink.bind` attaches the registrations made so far, so the event is created before the
  // link is handed over.
  new Notice({ socket: io[socketSymbol], monitor, self });
  self.ToPush.on(() => {
    heard += 1;
  });
  const link = await open();
  io.ReOn(link);

  const own: number[] = [];
  const yardstick: number[] = [];
  // Taking turns spreads warm-up and drift over both sides.
  for (let round = 0; round < ROUNDS; round += 1) {
    yardstick.push(await time(bare, () => heardBare));
    own.push(await time(link, () => heard));
  }
  // The empty run gives the heap after a collection. It comes after the rounds, so what they set
  // up once is already counted. If each of the 10,000 pushes then left 100 bytes behind, the heap
  // would grow by 1 MB.
  const heapBefore = await heapAfter(async () => {});
  const heapThen = await heapAfter(() => time(link, () => heard));
  for (const socket of [bare, link]) socket.close();
  await server.close();
  return [
    {
      name: `${PUSHES} pushes with a transform, beside the bare client`,
      measured: best(own),
      yardstick: best(yardstick),
      unit: 'ms',
      atMost: 5,
    },
    {
      name: 'heap after them, beside the heap before',
      measured: heapThen,
      yardstick: heapBefore,
      unit: 'MB',
      atMost: 1.01,
    },
  ];
};

export default bench;
