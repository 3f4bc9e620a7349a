import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** A window that a program makes, before anybody sees it. */
export interface NewWindow {
  id: number;
  x: number;
  y: number;
  width: number;
  height: number;
}

const CREATE_WINDOW = 1;
const CHANGE_ATTRIBUTES = 2;
const REPARENT_WINDOW = 7;
const MAP_WINDOW = 8;
const INTERN_ATOM = 16;
const SEND_EVENT = 25;
/** The first byte of an answer, where an event has its kind. */
const ANSWER = 1;
/** A message to a window, of 32-bit values. */
const CLIENT_MESSAGE = 33 | (32 << 8);
const EVENT_MASK = 0x800;
const SUBSTRUCTURE_NOTIFY = 0x80000;
const SUBSTRUCTURE_REDIRECT = 0x100000;
/** The event of a new window. */
const CREATED = 16;
/** Events that tell where a window will be, and where in them that stands. */
const PLACES = new Map([
  [CREATED, 12],
  [22, 16],
]);
const EVENT_BYTES = 32;

const COOKIE = 'MIT-MAGIC-COOKIE-1';

/** The key that the X display may ask local programs for; empty if there is none. */
function findCookie(display: string): Buffer {
  try {
    const file = readFileSync(process.env.XAUTHORITY || join(homedir(), '.Xauthority'));
    let at = 0;
    const field = () => {
      const start = at + 2;
      at = start + file.readUInt16BE(start - 2);
      return file.subarray(start, at);
    };
    while (at < file.length) {
      at += 2;
      const [, number, name, cookie] = [field(), field(), field(), field()];
      const isMeant = ['', display].includes(String(number)) && String(name) === COOKIE;
      if (isMeant && cookie) return cookie;
    }
  } catch {
    // The file is missing, or has another format.
  }
  return Buffer.alloc(0);
}

const padded = (bytes: Buffer) => Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3)]);

function greeting(cookie: Buffer): Buffer {
  const name = cookie.length ? Buffer.from(COOKIE) : Buffer.alloc(0);
  const head = Buffer.alloc(12);
  head.write('l');
  head.writeUInt16LE(11, 2);
  head.writeUInt16LE(name.length, 6);
  head.writeUInt16LE(cookie.length, 8);
  return Buffer.concat([head, padded(name), padded(cookie)]);
}

/** Reads from the display's answer the id of its root window, and the first id that we may use. */
function readAnswer(answer: Buffer): { root: number; own: number } {
  const vendor = (answer.readUInt16LE(24) + 3) & ~3;
  const formats = answer.readUInt8(29) * 8;
  return { root: answer.readUInt32LE(40 + vendor + formats), own: answer.readUInt32LE(12) };
}

const request = (code: number, ...values: number[]) => {
  const bytes = Buffer.alloc(4 + values.length * 4);
  bytes.writeUInt8(code);
  bytes.writeUInt16LE(bytes.length / 4, 2);
  for (const [index, value] of values.entries()) bytes.writeUInt32LE(value >>> 0, 4 + index * 4);
  return bytes;
};

/** Asks for the number by which the display knows a name. */
const askNumber = (name: string) => {
  const bytes = Buffer.concat([Buffer.alloc(8), padded(Buffer.from(name))]);
  bytes.writeUInt8(INTERN_ATOM);
  bytes.writeUInt16LE(bytes.length / 4, 2);
  bytes.writeUInt16LE(name.length, 4);
  return bytes;
};

/** What makes a window's state say that taskbars and the like leave it out. */
const UNLISTED = ['_NET_WM_STATE', '_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'];

const pair = (low: number, high: number) => (low & 0xffff) | (high << 16);

/**
 * The little that we say to an X display ourselves: take a new window aside, bring it back, and whether taskbars
 * list it.
 */
export interface XDisplay {
  hide(window: number): void;
  show(window: number, x: number, y: number): void;
  list(window: number, isListed: boolean): Promise<void>;
  close(): void;
}

/** Nothing where there is no such display on this machine. */
export function openDisplay(placed: (window: NewWindow) => void): Promise<XDisplay | undefined> {
  const number = /^:(\d+)/.exec(process.env.DISPLAY ?? '')?.[1];
  if (number === undefined) return Promise.resolve(undefined);
  const socket = connect(`/tmp/.X11-unix/X${number}`);
  socket.write(greeting(findCookie(number)));
  let bytes = Buffer.alloc(0);
  let screen: ReturnType<typeof readAnswer> | undefined;
  const asked: ((number: number) => void)[] = [];
  /** The windows made since. Older ones move as well, for instance the frame that the desktop takes off a closing one. */
  const made = new Set<number>();

  return new Promise((resolve) => {
    socket.on('error', () => resolve(undefined));
    socket.on('close', () => resolve(undefined));
    socket.on('data', (part: Buffer) => {
      bytes = Buffer.concat([bytes, part]);
      if (!screen) {
        const length = bytes.length < 8 ? 8 : 8 + bytes.readUInt16LE(6) * 4;
        if (bytes.length < length) return;
        if (bytes[0] !== 1) return void socket.destroy();
        screen = readAnswer(bytes);
        bytes = bytes.subarray(length);
        resolve(settle(screen));
      }
      for (; bytes.length >= EVENT_BYTES; bytes = bytes.subarray(EVENT_BYTES)) {
        if (bytes.readUInt8() === ANSWER) asked.shift()?.(bytes.readUInt32LE(8));
        const event = bytes.readUInt8() & 0x7f;
        const at = PLACES.get(event);
        if (!at) continue;
        const window = readPlaced(bytes, at);
        if (event === CREATED) made.add(window.id);
        if (made.has(window.id)) placed(window);
      }
    });
  });

  function settle({ root, own }: { root: number; own: number }): XDisplay {
    // A window that is never shown, nor anything in it.
    socket.write(request(CREATE_WINDOW, own, root, 0, pair(1, 1), pair(0, 0), 0, 0));
    socket.write(request(CHANGE_ATTRIBUTES, root, EVENT_MASK, SUBSTRUCTURE_NOTIFY));
    return {
      hide: (window) => socket.write(request(REPARENT_WINDOW, window, own, 0)),
      show(window, x, y) {
        socket.write(request(REPARENT_WINDOW, window, root, pair(x, y)));
        // If it was taken aside before a busy desktop had shown it, nobody else does so.
        socket.write(request(MAP_WINDOW, window));
      },
      async list(window, isListed) {
        const numbers = UNLISTED.map((name) => {
          socket.write(askNumber(name));
          return new Promise<number>((resolve) => asked.push(resolve));
        });
        const [state = 0, ...parts] = await Promise.all(numbers);
        const change = [CLIENT_MESSAGE, window, state, Number(!isListed), ...parts, 1, 0];
        const hearers = SUBSTRUCTURE_NOTIFY | SUBSTRUCTURE_REDIRECT;
        socket.write(request(SEND_EVENT, root, hearers, ...change));
      },
      close: () => socket.end(),
    };
  }
}

const readPlaced = (event: Buffer, at: number): NewWindow => ({
  id: event.readUInt32LE(8),
  x: event.readInt16LE(at),
  y: event.readInt16LE(at + 2),
  width: event.readUInt16LE(at + 4),
  height: event.readUInt16LE(at + 6),
});
