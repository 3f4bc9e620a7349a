/*
 * Speaks the command protocol over websockets. `takeSockets` attaches a socket.io server to an
 * HTTP listener and gives each connection its own `converse`, whose closure holds that
 * connection's current link. An incoming command is noted, checked against the test script, run by
 * `handle` and answered through the acknowledgement. Login has to come first, because it sets the
 * link from which later commands get their session; a disconnect takes the link out of the hub.
 */
import type { Server as HttpServer } from 'node:http';
import { Server, type Socket } from 'socket.io';
import type { Commands, Visit } from '../handler';
import type { Hub, Link } from '../hub';
import type { Script } from '../script';
import type { World } from '../world/world';
import { isRecord, Refusal } from './answer';
import { type Fields, isFields, text } from './fields';

interface SocketParts {
  world: World;
  hub: Hub;
  script: Script;
  commands: Commands;
  /** The command that turns a mere connection into a device on the line. */
  login: (input: Fields, visit: Visit) => { session: Link['session']; answer: Fields };
  addresses(host: string): Visit['addresses'];
  refuses(address: string): boolean;
}

const LOGIN = '1000';
const NOT_LOGGED_IN = '126';

/** An answer with its envelope, to which a handler may have added fields of its own. */
function enveloped(code: string, message: string, request: Fields, answer: Fields): Fields {
  // The request's `trans_id` is echoed, and the handler's own `res` fields come last, so they can
  // add to the envelope or override it.
  const { trans_id } = isFields(request.req) ? request.req : {};
  const own = isFields(answer.res) ? answer.res : {};
  const res = { err_code: code, err_msg: message, trans_id: text(trans_id), ...own };
  return { ...answer, res };
}

function converse(socket: Socket, parts: SocketParts): void {
  const { world, hub, script, commands } = parts;
  let link: Link | undefined;

  async function handle(command: string, request: Fields): Promise<Fields> {
    const visit: Visit = {
      world,
      hub,
      files: [],
      addresses: parts.addresses(socket.handshake.headers.host ?? ''),
    };
    if (command === LOGIN) {
      const { session, answer } = parts.login(request, visit);
      // A second login on the same connection replaces the first link. This happens after
      // `parts.login` has returned, so a login that throws leaves the old link in place.
      if (link) hub.remove(link);
      link = { socket, session };
      hub.add(link);
      return answer;
    }
    // Looked up anew for each command, so a session that the world no longer finds is refused even
    // while its connection stays open.
    const session = link && world.sessions.find(link.session.accessToken);
    const me = session && world.users.get(session.uid);
    if (!session || !me) throw new Refusal(NOT_LOGGED_IN, '登录状态异常');
    const run = commands[command];
    if (!run) throw new Refusal('404', `unknown command ${command}`);
    const answer = await run(request, { ...visit, me, session });
    return isRecord(answer) ? answer : {};
  }

  /** Nothing, for a request that a test wants to go unanswered. */
  async function answer(command: string, request: Fields): Promise<Fields | undefined> {
    const rule = script.take(command);
    if (rule?.lost === 'request') return undefined;
    if (rule?.answer) {
      // Scripted answers are flat, as over HTTP: `{ err_code: '5', a: 1 }` goes out with `a` at
      // the top and the code inside `res`.
      const { err_code, err_msg, ...rest } = isRecord(rule.answer) ? rule.answer : {};
      return enveloped(text(err_code) || '0', text(err_msg), request, rest);
    }
    let made: Fields;
    try {
      made = enveloped('0', '', request, await handle(command, request));
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error);
      // Unexpected errors are answered too, so the client isn't left waiting for an
      // acknowledgement.
      const refusal = error instanceof Refusal ? error : new Refusal('500', '服务器错误');
      made = enveloped(refusal.code, refusal.message, request, refusal.fields);
    }
    await rule?.wait;
    return rule?.lost ? undefined : made;
  }

  socket.on('disconnect', () => {
    if (link) hub.remove(link);
  });
  socket.onAny((command: string, request: unknown, acknowledge: unknown) => {
    const record = isFields(request) ? request : {};
    script.note({ via: 'socket', name: command, data: record, at: Date.now() });
    answer(command, record).then((made) => {
      // The last argument is a function only if the client asked for an acknowledgement.
      if (made && typeof acknowledge === 'function') acknowledge(made);
    });
  });
}

/** Takes socket connections on a listener, of clients that speak the older protocol line. */
export function takeSockets(http: HttpServer, scheme: string, parts: SocketParts): Server {
  const server = new Server(http, {
    allowEIO3: true,
    transports: ['websocket'],
    serveClient: false,
    maxHttpBufferSize: 16 * 1024 * 1024,
    allowRequest: (request, decide) => {
      // Scheme and host together form the key, so the plain and the secure address can be refused
      // separately, before a connection exists.
      const refused = parts.refuses(`${scheme}://${request.headers.host}`);
      decide(refused ? 'refused' : null, !refused);
    },
  });
  server.on('connection', (socket) => converse(socket, parts));
  return server;
}
