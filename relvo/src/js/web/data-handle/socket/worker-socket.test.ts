import { resolveObjectURL } from 'node:buffer';
import parser from 'socket.io-parser';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ReadPacket, WorkerSocket } from './worker-socket';

interface Far {
  onmessage?(event: { data: unknown }): void;
  onclose?(): void;
  send(data: unknown): void;
  close(): void;
}

let far: Far;
const sent = vi.fn();
/** What a page that is busy has yet to hear. */
let untold: (() => void)[] | undefined;

/** Runs the program beside the test, and brings messages as copies, one after the other. */
class FakeWorker extends EventTarget {
  readonly #scope: { onmessage?(event: { data: unknown }): void; [name: string]: unknown };
  readonly #ready: Promise<unknown>;

  constructor(address: string, { name }: { name: string }) {
    super();
    const postMessage = (data: unknown) => {
      const copy = structuredClone(data);
      const bring = () => this.dispatchEvent(new MessageEvent('message', { data: copy }));
      if (untold) untold.push(bring);
      else void this.#ready.then(bring);
    };
    this.#scope = { name, postMessage, close: vi.fn() };
    class FakeSocket implements Far {
      constructor() {
        far = this;
      }
      send = sent;
      close = () => this.onclose?.();
      onclose?(): void;
    }
    this.#ready = Promise.resolve(resolveObjectURL(address)?.text()).then((program) =>
      new Function('self', 'WebSocket', program ?? '')(this.#scope, FakeSocket),
    );
  }

  postMessage(data: unknown): void {
    void this.#ready.then(() => this.#scope.onmessage?.({ data }));
  }
}

beforeEach(() => vi.stubGlobal('Worker', FakeWorker));
afterEach(() => vi.unstubAllGlobals());

async function open() {
  const heard: unknown[] = [];
  const socket = new WorkerSocket('ws://x', (packet) => heard.push(packet));
  socket.onmessage = ({ data }) => heard.push(data);
  socket.onclose = () => heard.push('closed');
  await vi.waitFor(() => expect(far).toBeDefined());
  await new Promise((resolve) => setTimeout(resolve));
  return { socket, heard };
}

const people = Array.from({ length: 3000 }, (_, at) => ({
  uid: `${at}`,
  name: `张 "${at}"`,
  datas: [{ mask: 1, mask_value: { value_64: 'x'.repeat(60) } }, null],
}));

/** As the library itself reads it. */
function plainly(message: string): unknown {
  let read: unknown;
  const decoder = new parser.Decoder();
  decoder.emit = (_, packet) => {
    read = packet;
  };
  decoder.add(message.slice(1));
  return read;
}

it.each([
  ['an answer', `4337${JSON.stringify([{ res: { err_code: '0' }, users: people, depts: [] }])}`],
  ['an event', `42${JSON.stringify(['10012', { list: people, __proto__: null, more: [people] }])}`],
  [
    'a few long texts',
    `431${JSON.stringify([{ list: ['x', 'y', 'z'].map((x) => x.repeat(150_000)) }])}`,
  ],
  ['another room', `43/room,7${JSON.stringify([{ a: people, b: people }, people, null, 5])}`],
  ['no list at all', `431${JSON.stringify([{ text: 'x'.repeat(300_000) }])}`],
])('%s of a megabyte is what the library would have read', async (_, message) => {
  const { heard } = await open();
  far.onmessage?.({ data: message });
  far.onmessage?.({ data: '3' });
  await vi.waitFor(() => expect(heard).toHaveLength(2));
  expect(heard[0]).toBeInstanceOf(ReadPacket);
  expect({ ...Object(heard[0]) }).toEqual(plainly(message));
  expect(heard[1]).toBe('3');
});

it('brings everything else as it came, sends what it is given, and closes', async () => {
  const { socket, heard } = await open();
  const broken = `431[{"a":${'x'.repeat(300_000)}`;
  const messages = ['0{"sid":"x"}', '42["10009",{"a":1}]', `4${broken}`, broken];
  for (const data of [...messages, new ArrayBuffer(8)]) far.onmessage?.({ data });
  socket.send('2');
  socket.close();
  await vi.waitFor(() => expect(heard.at(-1)).toBe('closed'));
  expect(heard).toEqual([...messages, new ArrayBuffer(8), 'closed']);
  expect(sent.mock.calls).toEqual([['2']]);
});

it('lets a busy page draw after two lots of a flood, and brings all of it, also when the line ends', async () => {
  const { heard } = await open();
  const flood = Array.from({ length: 1000 }, (_, at) => `42["count",${at}]`);
  untold = [];
  const lots = untold;
  for (const data of flood) far.onmessage?.({ data });
  await new Promise((resolve) => setTimeout(resolve));
  expect(lots).toHaveLength(2);
  far.onclose?.();
  untold = undefined;
  for (const bring of lots) bring();
  await vi.waitFor(() => expect(heard).toEqual([...flood, 'closed']));
});
