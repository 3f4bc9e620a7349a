/*
 * Answers HTTP requests, both for endpoints and for the files of the built client. The listener
 * passes a request to `respond`, which reads the body and calls `answer`; that applies what a test
 * has scripted and lets `handle` pick the open or the logged-in endpoint. `send` then writes the
 * result in the form its class calls for. Errors that are no `Refusal` travel up to the listener,
 * which turns them into a bare status or a broken connection.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Endpoints, OpenEndpoints, Visit } from '../handler';
import type { Hub } from '../hub';
import type { Script } from '../script';
import type { World } from '../world/world';
import { type Answer, BadRequest, Raw, Refusal, Stored } from './answer';
import { type Body, readBody, readForm } from './body';
import { sendContent } from './content';
import { type Fields, text } from './fields';
import { type FilePace, sendStored } from './stored';

interface HttpParts {
  world: World;
  hub: Hub;
  script: Script;
  endpointOf(path: string): Endpoints[string] | undefined;
  openEndpoints: OpenEndpoints;
  /** Folder of the built client. */
  content: string;
  /** Folder for files on their way in. */
  uploads: string;
  addresses(host: string): Visit['addresses'];
  isOffline(): boolean;
}

const TOKEN_INVALID = '10000007';

function allowOtherOrigins(request: IncomingMessage, response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*');
  if (request.method !== 'OPTIONS') return;
  // A preflight gets back the very header names it asked about, so custom headers pass without a
  // list kept here.
  const wanted = request.headers['access-control-request-headers'];
  response.setHeader('Access-Control-Allow-Headers', wanted ?? 'content-type');
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST');
  response.setHeader('Access-Control-Max-Age', '600');
}

async function send(
  response: ServerResponse,
  answer: Answer,
  transId: string,
  pace: FilePace | undefined,
): Promise<void> {
  if (answer instanceof Stored) {
    await sendStored(answer.file, response, pace);
    return;
  }
  if (answer instanceof Raw) {
    if (answer.type) response.setHeader('Content-Type', answer.type);
    response.writeHead(answer.status, answer.headers).end(answer.body);
    return;
  }
  response.setHeader('Content-Type', 'application/json; charset=utf-8');
  // The answer is spread last, so the `err_code` and `err_msg` of a refusal replace the defaults
  // of success.
  response.end(JSON.stringify({ err_code: '0', err_msg: '', trans_id: transId, ...answer }));
}

function readPath(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    // Malformed escapes such as `%zz` make the decoder throw; that is the caller's mistake, so it
    // becomes 400 and not 500.
    throw new BadRequest(400);
  }
}

async function read(request: IncomingMessage, query: string, folder: string): Promise<Body> {
  if (request.method === 'POST') return readBody(request, folder);
  return { fields: readForm(query), files: [] };
}

export function httpListener(parts: HttpParts) {
  const { world, hub, script, endpointOf, openEndpoints } = parts;

  async function handle(path: string, input: Fields, visit: Visit): Promise<Answer> {
    const open = openEndpoints[path];
    const endpoint = endpointOf(path);
    // Some paths answer more to callers who say who they are.
    const isForUsers = endpoint && text(input.access_token) !== '';
    // With both kinds of endpoint on a path, a token decides. Once one is given, the open endpoint
    // is no fallback: a stale token is refused below.
    if (open && !isForUsers) return (await open(input, visit)) ?? {};
    const session = world.sessions.find(text(input.access_token));
    const me = session && world.users.get(session.uid);
    if (!session || !me) throw new Refusal(TOKEN_INVALID, '登录状态已失效');
    // A handler that returns nothing has succeeded, and `send` fills the empty record with code
    // '0'.
    return (await endpoint?.(input, { ...visit, me, session })) ?? {};
  }

  /** Nothing, for a request that a test wants to break off. */
  async function answer(path: string, body: Body, host: string): Promise<Answer | undefined> {
    const rule = script.take(path);
    const { fields, files } = body;
    try {
      if (rule?.answer) return rule.answer;
      // Lost this early, the request has no effect on the world. With any other kind of loss the
      // handler still runs and only its answer disappears.
      if (rule?.lost === 'request') return undefined;
      const made = await handle(path, fields, {
        world,
        hub,
        files,
        addresses: parts.addresses(host),
      });
      // The wait follows the handler, so its effects can be seen by others while this caller still
      // waits.
      await rule?.wait;
      return rule?.lost ? undefined : made;
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { err_code: error.code, err_msg: error.message, ...error.fields };
    } finally {
      // Runs on each way out, so uploads are discarded even when a rule answers before a handler
      // has seen them.
      await Promise.all(files.map((file) => file.discard()));
    }
  }

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    allowOtherOrigins(request, response);
    if (request.method === 'OPTIONS') {
      response.writeHead(204).end();
      return;
    }
    const [address = '/', query = ''] = (request.url ?? '/').split('?', 2);
    const file = readPath(address);
    // Endpoints are looked up without outer slashes, so `/v1/getToken/` finds `v1/getToken`.
    // Static files use `file` instead, where a final slash stands for `index.html`.
    const path = file.replace(/^\/+|\/+$/g, '');
    if (endpointOf(path) || path in openEndpoints) {
      const body = await read(request, query, parts.uploads);
      script.note({ via: 'http', name: path, data: body.fields, at: Date.now() });
      const made = await answer(path, body, request.headers.host ?? '');
      if (!made) {
        // Cutting the connection makes the client see a network failure instead of an HTTP status.
        request.socket.destroy();
        return;
      }
      // Asked for only when a file goes out, so that other answers don't use up a pace meant for a
      // download.
      const pace = made instanceof Stored ? script.takePace() : undefined;
      await send(response, made, text(body.fields.trans_id), pace);
      return;
    }
    const isRead = request.method === 'GET' || request.method === 'HEAD';
    const sent = isRead && (await sendContent(file, parts.content, request, response));
    if (!sent) response.writeHead(404).end();
  }

  return (request: IncomingMessage, response: ServerResponse): void => {
    if (parts.isOffline()) {
      request.socket.destroy();
      return;
    }
    respond(request, response).catch((error: unknown) => {
      // After the headers no other status can be sent, and a client that left in the middle of its
      // body would not read one.
      if (response.headersSent || (request.destroyed && !request.complete)) {
        response.destroy();
        return;
      }
      const status = error instanceof BadRequest ? error.status : 500;
      if (status === 500) console.error(error);
      response.writeHead(status).end();
    });
  };
}
