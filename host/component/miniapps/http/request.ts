import http, { type IncomingMessage } from 'node:http';
import https from 'node:https';
import { MiniAppError } from '../error';
import {
  type Headers,
  headersFor,
  type ResponseHeaders,
  readHeaders,
  requestHeaders,
} from './headers';

const MOST_REDIRECTS = 10;
/** What is held in memory. The host has one process for everything, the user's messages among it. */
const LARGEST_BODY = 256 * 1024 * 1024;

export interface RequestOptions {
  url: string;
  method?: string;
  headers?: Headers;
  data?: string | Uint8Array;
  /** Anything else than these means text. */
  retType?: 'binary' | 'json' | (string & {});
}

export interface RequestOK<Body = unknown> {
  body: Body;
  headers: ResponseHeaders;
  statusCode: number;
}

/** Every request fails with one of these. */
export interface RequestError {
  error: MiniAppError;
  headers: ResponseHeaders;
  /** -1 when there was no answer. */
  statusCode: number;
  errmsg?: string;
}

const failure = (
  error: MiniAppError,
  headers: ResponseHeaders = {},
  statusCode = -1,
): RequestError => ({ error, headers, statusCode, errmsg: error.errShow });

const textOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

export function brokenOff(error: unknown): never {
  throw failure(MiniAppError.makeNetwork(textOf(error)));
}

/** An answer whose body is still to come. */
export interface Opened {
  response: IncomingMessage;
  headers: ResponseHeaders;
  statusCode: number;
}

/** Sends a request, and again where the server says that it belongs; fails unless a server takes it. */
export async function openRequest(options: RequestOptions): Promise<Opened> {
  const response = await follow(options).catch(brokenOff);
  const { statusCode = 0 } = response;
  const headers = readHeaders(response);
  if (statusCode >= 200 && statusCode <= 204) return { response, headers, statusCode };
  response.destroy();
  throw failure(MiniAppError.makeHttp(statusCode), headers, statusCode);
}

async function follow(options: RequestOptions): Promise<IncomingMessage> {
  let url = new URL(options.url);
  let headers = options.headers ?? {};
  for (let hops = 0; ; hops += 1) {
    const response = await send(url, { ...options, headers });
    const { location } = response.headers;
    const isMoved = response.statusCode === 301 || response.statusCode === 302;
    if (!isMoved || !location || hops === MOST_REDIRECTS) return response;
    response.destroy();
    const next = new URL(location, url);
    headers = headersFor(next, url, headers);
    url = next;
  }
}

function send(
  url: URL,
  { method = 'GET', headers = {}, data }: RequestOptions,
): Promise<IncomingMessage> {
  const { request } = url.protocol === 'https:' ? https : http;
  return new Promise((resolve, reject) => {
    const { hostname, port, pathname, search } = url;
    const target = {
      hostname: hostname.replace(/^\[|\]$/g, ''),
      port,
      path: pathname + search,
      method,
      headers: requestHeaders(headers, data),
      // A connection for each: what one app sends badly can't disturb another's answers.
      agent: false as const,
    };
    request(target, resolve).on('error', reject).end(data);
  });
}

/** Reads a body as it is expected. */
export async function requestAsync<Body = unknown>(
  options: RequestOptions,
): Promise<RequestOK<Body>> {
  const { response, headers, statusCode } = await openRequest(options);
  const bytes = await readBody(response).catch(brokenOff);
  try {
    return { body: convert(bytes, options.retType) as Body, headers, statusCode };
  } catch (error) {
    throw failure(MiniAppError.makeJson(textOf(error)), headers, statusCode);
  }
}

async function readBody(response: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of upTo(LARGEST_BODY, response)) chunks.push(chunk);
  return Buffer.concat(chunks);
}

/** Hands on what comes, and fails once it is more than that many bytes. */
export async function* upTo(limit: number, chunks: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  let size = 0;
  for await (const chunk of chunks) {
    size += chunk.length;
    if (size > limit) throw new Error(`This is larger than ${limit} bytes`);
    yield chunk;
  }
}

function convert(bytes: Buffer, type?: string): unknown {
  if (type === 'binary') return bytes;
  const text = bytes.toString('utf8');
  return type === 'json' ? JSON.parse(text) : text;
}
