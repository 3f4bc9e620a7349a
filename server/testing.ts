/*
 * Starts a server inside the test process and gives tests clients that talk to it over its real
 * websocket and HTTP ports. `startTestServer` extends what `startServer` returns with `open`, for
 * a bare connection, and `login`, which gets a token over HTTP, opens a socket and enters with
 * that token before handing back a `Person`. Sockets that `open` makes share one list, from which
 * `close` shuts them down.
 */
import { createHash } from 'node:crypto';
import connect from 'socket.io-client';
import { type RunningServer, SAMPLE, type ServerOptions, startServer } from './index';

export type Fields = Record<string, unknown>;
type Socket = SocketIOClient.Socket;

const md5 = (value: string) => createHash('md5').update(value).digest('hex');

/** Somebody at a device, who speaks to the server as a bare client does. */
export class Person {
  constructor(
    readonly account: string,
    readonly uid: string,
    readonly token: string,
    readonly socket: Socket,
    private readonly address: string,
    private readonly device: { id: string; type: string },
  ) {}

  /** Puts the device on the line: at first, and again after each break of the link. */
  async enter(): Promise<void> {
    const { res } = await this.ask('1000', {
      token: this.token,
      uid: this.uid,
      dev_type: this.device.type,
      dev_desc: JSON.stringify({ deviceid: this.device.id }),
    });
    // A refused login arrives as an ordinary acknowledgement with another code, so without this
    // check the test would go on with a device that is not logged in.
    if ((res as Fields).err_code !== '0') throw new Error(`${this.account} can’t log in`);
  }

  /**
   * Settles when the server acknowledges and never rejects: a command left unanswered keeps the
   * promise pending.
   */
  ask(command: string, record: Fields): Promise<Fields> {
    return new Promise((done) => this.socket.emit(command, record, done));
  }

  /** The next push of a command. */
  next(command: string): Promise<Fields> {
    // Call this before the action that causes the push and await it afterwards, since a push that
    // came earlier is not kept.
    return new Promise((done) => this.socket.once(command, done));
  }

  async post(path: string, fields: Fields | FormData = {}): Promise<Fields> {
    const isForm = fields instanceof FormData;
    const body = isForm ? fields : JSON.stringify({ ...fields, access_token: this.token });
    if (isForm) fields.set('access_token', this.token);
    // For a form `fetch` writes the content type itself, because it must name the boundary between
    // the parts.
    const headers: Record<string, string> = isForm ? {} : { 'content-type': 'application/json' };
    const response = await fetch(`${this.address}/${path}`, { method: 'POST', headers, body });
    return response.json();
  }
}

export interface TestServer extends RunningServer {
  open(address?: string): Promise<Socket>;
  /** Logs in as `npm start`'s accounts do; each device type may be used once for each account. */
  login(account: string, device?: string, deviceType?: string): Promise<Person>;
}

async function post(address: string, path: string, fields: Record<string, string>) {
  const body = new URLSearchParams(fields);
  return (await fetch(`${address}/${path}`, { method: 'POST', body })).json();
}

export async function startTestServer(options?: ServerOptions): Promise<TestServer> {
  const server = await startServer(options);
  server.world.membersAtOnce = 5;
  const sockets: Socket[] = [];

  const open = (address = server.address) => {
    // Without `forceNew` the library could share one connection between sockets to the same
    // address, and two people would then speak over one link.
    const socket = connect(address, { transports: ['websocket'], forceNew: true });
    sockets.push(socket);
    return new Promise<Socket>((done, failed) => {
      socket.once('connect', () => done(socket));
      socket.once('connect_error', failed);
    });
  };

  return {
    ...server,
    open,
    async login(account, device = 'device-1', deviceType = '5') {
      const known = { account, encrypt_type: '0', encrypt_password: md5(SAMPLE.password) };
      const token = await post(server.address, 'v1/getToken', { ...known, client_umid: device });
      const socket = await open();
      const { uid, access_token } = token;
      const at = { id: device, type: deviceType };
      const person = new Person(account, uid, access_token, socket, server.address, at);
      await person.enter();
      return person;
    },
    async close() {
      // Clients close first, so that none takes the server's end for a broken link and tries to
      // reconnect.
      for (const socket of sockets) socket.close();
      await server.close();
    },
  };
}
