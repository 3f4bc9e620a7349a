import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { Worker } from 'node:worker_threads';
import { clientBench } from '../../../../../test/client-bench';
import { msg } from '../protocol/single';

const IN_FLIGHT = [64, 1000];
const MESSAGES = 4000;
const ROUNDS = 5;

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

const bareClient = readFileSync(
  createRequire(import.meta.url).resolve('socket.io-client/dist/socket.io.js'),
  'utf8',
);

const message = { to_uid: '369504626410474', msg: 'See you at ten.', cli_msg_id: '1' };

/** In the page: a link of the library's, and one of the bare client, which the page doesn't share. */
const connectBoth = (address: string) => `(async () => {
  const own = relvo.init();
  own.ws('${address}');
  const link = io('${address}', { transports: ['websocket'], forceNew: true });
  await new Promise((done) => link.once('connect', done));
  const record = ${JSON.stringify(msg.interface(message))};
  window.ways = {
    own: () => own.single.GoMsg(${JSON.stringify(message)}),
    bare: () => new Promise((done) => link.emit('${msg.key}', record, done)),
  };
})()`;

/** Messages per second when a fixed number is always under way. */
const rate = (way: 'own' | 'bare', inFlight: number) => `(async () => {
  let left = ${MESSAGES};
  const start = performance.now();
  const keepSending = async () => {
    while (left-- > 0) await ways.${way}();
  };
  await Promise.all(Array.from({ length: ${inFlight} }, keepSending));
  return (${MESSAGES} / (performance.now() - start)) * 1000;
})()`;

export default clientBench(async ({ page }) => {
  const worker = new Worker(ECHO, { eval: true });
  const port = await new Promise((resolve) => worker.once('message', resolve));
  await page.evaluate(bareClient);
  await page.evaluate(connectBoth(`http://127.0.0.1:${port}`));
  const figures = [];
  for (const inFlight of IN_FLIGHT) {
    const own: number[] = [];
    const bare: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      bare.push(await page.evaluate<number>(rate('bare', inFlight)));
      own.push(await page.evaluate<number>(rate('own', inFlight)));
    }
    figures.push({
      name: `messages sent, ${inFlight} at a time, beside the bare client`,
      measured: Math.max(...own),
      yardstick: Math.max(...bare),
      unit: 'per second',
      atLeast: 0.7,
    });
  }
  await worker.terminate();
  return figures;
});
