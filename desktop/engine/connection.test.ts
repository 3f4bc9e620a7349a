/*
 * Sends a connection one oversized message, then an answer in two pieces, which must still settle
 * the request.
 */
import { PassThrough } from 'node:stream';
import { expect, test, vi } from 'vitest';
import { Connection } from './connection';

test('a message too long to be read is passed over, and the next ones are read', async () => {
  const thrown = vi.fn();
  // The stub never runs its callback, so the error in it isn't thrown.
  vi.stubGlobal('queueMicrotask', thrown);
  const [output, input] = [new PassThrough(), new PassThrough()];
  const session = new Connection(output, input).session();
  const answer = session.send('Browser.getVersion');
  const megabyte = Buffer.alloc(1 << 20, ' ');
  // 513 MiB exceed Node's longest string, about 512 MiB.
  for (let count = 0; count < 513; count += 1) input.emit('data', megabyte);
  // The first zero byte ends the long message; the first request has id 1.
  input.emit('data', Buffer.from('\0{"id":1,"result":'));
  input.emit('data', Buffer.from('{"product":"engine"}}\0'));
  expect(await answer).toEqual({ product: 'engine' });
  expect(thrown).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
