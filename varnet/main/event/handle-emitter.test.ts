/*
 * Pins down how HandleEmitter orders, wraps and removes its listeners. Each test makes its own
 * emitter, so no listener carries over from one to the next.
 */
import { expect, test, vi } from 'vitest';
import { HandleEmitter, type Listener } from './handle-emitter';

test('listeners run in list order, and "unshift" goes first', () => {
  const emitter = new HandleEmitter();
  const calls: string[] = [];
  emitter.on('open', () => calls.push('second'));
  emitter.on('open', () => calls.push('first'), 'unshift');
  emitter.emit('open');
  expect(calls).toEqual(['first', 'second']);
});

test('once runs once with the arguments, also when it emits again', () => {
  const emitter = new HandleEmitter();
  // Emits the same event from inside the listener. The wrapper of `once` removes itself before it
  // calls, so the inner pass finds an empty list; removal after the call would recurse without
  // end.
  const listener = vi.fn(() => emitter.emit('open', 'again'));
  emitter.once('open', listener);
  emitter.emit('open', 1, 2);
  expect(listener.mock.calls).toEqual([[1, 2]]);
});

test('off finds a listener behind once and every copy of it', () => {
  const emitter = new HandleEmitter();
  const listener = vi.fn();
  emitter.on('open', listener);
  emitter.on('open', listener);
  emitter.once('open', listener);
  // Removes the two plain entries by identity and the wrapper by its `_src_handle`.
  emitter.off('open', listener);
  emitter.emit('open');
  expect(listener).not.toHaveBeenCalled();
});

test('a listener removed by another still runs in that pass, not in the next', () => {
  const emitter = new HandleEmitter();
  const late = vi.fn();
  emitter.on('open', () => emitter.off('open', late));
  emitter.on('open', late);
  // This pass runs over a copy taken before `late` was removed, which gives `late` its one call.
  // The second pass reads the shortened list.
  emitter.emit('open');
  emitter.emit('open');
  expect(late).toHaveBeenCalledTimes(1);
});

test('something that is no function is refused', () => {
  const emitter = new HandleEmitter();
  expect(() => emitter.on('open', undefined as unknown as Listener)).toThrow(
    'arguments two is not function',
  );
});
