/*
 * Runs the client's WorkerSocket in a real browser against a socket.io server and checks the order
 * and the number of its messages. The class is bundled into a page as the global "lots", and the
 * two texts HEAR and HEAR_ALL are evaluated there, speaking the protocol by hand. The first run
 * counts with one failing listener, the second hears a burst that ends with the line.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { Server } from 'socket.io';
import { expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';

const MANY = 100;
/**
 * Must lie between 1 and MANY, or no listener fails.
 */
const FAILING = 5;
const LAST_WORDS = 2000;

/** Answers each event once some promises have settled, as a screen does, and fails at one of them. */
const HEAR = `(address) => new Promise((done) => {
  const told = [];
  const socket = new lots.WorkerSocket(address, () => {});
  socket.onmessage = ({ data }) => {
    if (data.startsWith('0')) return socket.send('40');
    const [, number] = /^42\\["count",(\\d+)/.exec(data) ?? [];
    if (number === undefined) return;
    told.push('heard ' + number);
    Promise.resolve().then(() => {}).then(() => {}).then(() => {
      told.push('settled ' + number);
      socket.send('42["answer",' + number + ']');
      if (Number(number) === ${MANY}) done(told);
    });
    if (Number(number) === ${FAILING}) throw new Error('a listener that fails');
  };
})`;

/** Counts what it hears until the line ends. */
const HEAR_ALL = `(address) => new Promise((done) => {
  let heard = 0;
  const socket = new lots.WorkerSocket(address, () => {});
  socket.onmessage = ({ data }) => {
    if (data.startsWith('0')) socket.send('40/last,');
    if (data.includes('word')) heard += 1;
  };
  socket.onclose = () => done(heard);
})`;

test('of messages that come together each is done before the next, and none is lost when one fails or the line ends', async () => {
  const pages = createServer((_request, response) => response.end('<!doctype html>'));
  const server = new Server(pages, { transports: ['websocket'] });
  const answers: number[] = [];
  server.on('connection', (socket) => {
    socket.on('answer', (number: number) => answers.push(number));
    // Sent without a pause, so that many messages wait in the browser at the same time.
    for (let number = 1; number <= MANY; number += 1) socket.emit('count', number);
  });
  // Port 0 lets the system choose a free one, which is known only after "listening".
  pages.listen(0, '127.0.0.1');
  await once(pages, 'listening');
  const place = `127.0.0.1:${Object(pages.address()).port}`;
  const entryPoints = ['relvo/src/js/web/data-handle/socket/worker-socket.ts'];
  const options = { bundle: true, write: false, format: 'iife', globalName: 'lots' } as const;
  const { outputFiles } = await build({ entryPoints, ...options });

  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  await page.goto(`http://${place}/`);
  await page.addScriptTag({ content: outputFiles[0]?.text ?? '' });
  const address = `ws://${place}/socket.io/?EIO=4&transport=websocket`;
  const told = await page.evaluate(`(${HEAR})(${JSON.stringify(address)})`);
  const numbers = Array.from({ length: MANY }, (_, at) => at + 1);
  // The list must run heard 1, settled 1, heard 2, settled 2 and so on. Had two messages been
  // handed over together, heard 2 would come before settled 1. Number 5 throws, but its promises
  // still settle and 6 must follow.
  expect(told).toEqual(numbers.flatMap((number) => [`heard ${number}`, `settled ${number}`]));
  await expect.poll(() => answers).toEqual(numbers);

  // HEAR_ALL joins only this namespace, so it gets no counting.
  server.of('/last').on('connection', (socket) => {
    for (let number = 0; number < LAST_WORDS; number += 1) socket.emit('word', number);
    // Closes the whole connection right behind the last word, while the page may still have most
    // of them to work through.
    socket.disconnect(true);
  });
  const heard = await page.evaluate(`(${HEAR_ALL})(${JSON.stringify(address)})`);
  expect(heard).toBe(LAST_WORDS);
  await browser.close();
  // Closes the HTTP server behind it too.
  await server.close();
});
