import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { Worker } from 'node:worker_threads';
import { clientBench } from '../../../../../test/tools/client-bench';
import { msg } from '../protocol/single';

/**
 * For each number of messages under way, the part of the bare client's speed that is good enough.
 */
const LIMITS: [inFlight: number, atLeast: number][] = [
  [64, 0.95],
  [1000, 0.9],
];
const MESSAGES = 4000;
/** How long the client is busy with its login. */
const CALM_AFTER_MS = 5000;
const ROUNDS = 5;

/**
 * Answers every message at once, on a thread of its own: what is left to measure is the client. Its page shows
 * the last one.
 */
const ECHO = `
  const { createServer } = require('node:http');
  const { parentPort } = require('node:worker_threads');
  const { Server } = require('socket.io');
  let last;
  const pages = createServer((_request, response) => {
    response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(last));
  });
  const server = new Server(pages, { allowEIO3: true, transports: ['websocket'] });
  const res = { err_code: '0', err_msg: '', trans_id: '0123456789ABCDEF0123456789ABCDEF' };
  const answer = { res, srvMsgId: '7203118827331584001', msgTime: '1700000000', msgOrder: '7', totalUserNum: '2' };
  server.on('connection', (socket) => socket.onAny((_name, message, acknowledge) => {
    last = message;
    acknowledge(answer);
  }));
  pages.listen(0, () => parentPort.postMessage(pages.address().port));
`;

const bareClient = readFileSync(
  createRequire(import.meta.url).resolve('socket.io-client/dist/socket.io.js'),
  'utf8',
);

const message = { to_uid: '369504626410474', msg: 'See you at ten.', cli_msg_id: '1' };

/** In the client's page, as a screen sends them. */
const connectOwn = (address: string) => `(async () => {
  const own = relvo.init();
  own.ws('${address}');
  window.send = () => own.single.GoMsg(${JSON.stringify(message)});
})()`;

/**
 * The same messages, each with ids of its own too, and nothing else. In a page of its own: the client's has other
 * timers, which slow the bare client down.
 */
const connectBare = (address: string) => `(async () => {
  const link = io('${address}', { transports: ['websocket'] });
  await new Promise((done) => link.once('connect', done));
  const record = await (await fetch('/')).json();
  const body = JSON.parse(record.msg);
  window.send = () => {
    body.r.g = crypto.randomUUID();
    record.msg = JSON.stringify(body);
    record.req.trans_id = crypto.randomUUID();
    return new Promise((done) => link.emit('${msg.key}', record, done));
  };
})()`;

/** Messages per second when a fixed number is always under way. */
const rate = (inFlight: number) => `(async () => {
  let left = ${MESSAGES};
  const start = performance.now();
  const keepSending = async () => {
    while (left-- > 0) await send();
  };
  await Promise.all(Array.from({ length: ${inFlight} }, keepSending));
  return (${MESSAGES} / (performance.now() - start)) * 1000;
})()`;

export default clientBench(async ({ page, open }) => {
  const worker = new Worker(ECHO, { eval: true });
  const port = await new Promise((resolve) => worker.once('message', resolve));
  const address = `http://127.0.0.1:${port}`;
  await page.evaluate(connectOwn(address));
  await page.waitForTimeout(CALM_AFTER_MS);
  await page.evaluate('send()');
  const barePage = await open('');
  await barePage.goto(address);
  await barePage.evaluate(bareClient);
  await barePage.evaluate(connectBare(address));
  const figures = [];
  for (const [inFlight, atLeast] of LIMITS) {
    const own: number[] = [];
    const bare: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      bare.push(await barePage.evaluate<number>(rate(inFlight)));
      own.push(await page.evaluate<number>(rate(inFlight)));
    }
    figures.push({
      name: `messages sent, ${inFlight} at a time, beside the bare client`,
      measured: Math.max(...own),
      yardstick: Math.max(...bare),
      unit: 'per second',
      atLeast,
    });
  }
  await worker.terminate();
  return figures;
});
