import { startServer } from 'server';
import connect from 'socket.io-client';
import { expect, test, vi } from 'vitest';
import { writeOn } from './write-on';

test('messages follow each other without waiting for a timer', async () => {
  const server = await startServer();
  const link = connect(server.address, { transports: ['websocket'], forceNew: true });
  await new Promise((done) => link.once('connect', done));
  writeOn(link);
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const send = () => new Promise((done) => link.emit('100', {}, done));
  expect(await Promise.all([send(), send(), send()])).toHaveLength(3);
  vi.useRealTimers();
  link.close();
  await server.close();
});
