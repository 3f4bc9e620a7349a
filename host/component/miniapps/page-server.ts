import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { realpath, stat } from 'node:fs/promises';
import {
  createServer,
  type IncomingMessage,
  request as requestFrom,
  type Server,
  type ServerResponse,
} from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { pathToFileURL } from 'node:url';
import { session } from 'electron';
import { isWebAddress, parseUrl } from '../util/address';
import { isInside } from './folders';

/** Where our own files lie among the app's. */
const OWN = '/.host/';

/**
 * Finds a file that the app names by its whole path, such as a picture that the user chose or the
 * app downloaded. Undefined if the app may not read it.
 */
type FindHanded = (path: string) => string | undefined;

/** By host name and port. */
const sites = new Map<string, Site>();

let port: Promise<number> | undefined;

/**
 * What one mini-app window may read: the app's pages, and files of ours. They share one origin, which no
 * other window has, and never come from `file:` addresses: such a page could read the whole disk.
 */
export class Site {
  /** The folder with the app's pages, or the address of the server that has them. */
  readonly pages: string;
  /** Ends with "/"; the app's pages lie right below it. */
  readonly address: string;
  /** Files of ours, by the names under which the window asks for them. */
  readonly own = new Map<string, string>();
  readonly findHanded: FindHanded;
  readonly #host: string;

  /**
   * Opens a site under a random host name. That is a secret: only those who know it can read the
   * site.
   */
  static async open(pages: string, findHanded: FindHanded = () => undefined): Promise<Site> {
    port ??= listen().catch((error: unknown) => {
      port = undefined;
      throw error;
    });
    const host = `${randomBytes(16).toString('hex')}.localhost:${await port}`;
    return new Site(pages, host, findHanded);
  }

  private constructor(pages: string, host: string, findHanded: FindHanded) {
    this.pages = pages;
    this.findHanded = findHanded;
    this.address = `http://${host}/`;
    this.#host = host;
    sites.set(host, this);
  }

  /** Puts a file of ours under a name, and returns its address. */
  lend(name: string, path: string): string {
    this.own.set(name, path);
    return new URL(OWN + name, this.address).href;
  }

  /**
   * Turns an address on this site into one that other windows can read: that of the original file
   * or server.
   */
  async addressOutside(address: string): Promise<string> {
    const handed = this.findHanded(address);
    if (handed) return pathToFileURL(handed).href;
    const url = parseUrl(address, this.address);
    // On Windows, opening a file on another computer would send that the user's name.
    if (!url || url.protocol === 'file:') return '';
    if (url.host !== this.#host) return url.href;
    if (isWebAddress(this.pages)) return new URL(url.pathname + url.search, this.pages).href;
    const path = readPath(url.pathname);
    const file = path && (this.findHanded(path) ?? (await find(this.pages, path)));
    return file ? pathToFileURL(file).href : '';
  }

  /** What the pages have stored in the engine ends with their origin. */
  close(): void {
    if (!sites.delete(this.#host)) return;
    const { origin } = new URL(this.address);
    session.defaultSession.clearStorageData({ origin }).catch((error: unknown) => {
      console.warn('The pages of a mini-app left something behind:', error);
    });
  }
}

/** Whether an address is that of a mini-app's page, which is nothing outside its window. */
export const isMiniAppPage = (address: string): boolean => sites.has(parseUrl(address)?.host ?? '');

/** The engine looks for such hosts at both addresses of this machine, so both have to be ours. */
async function listen(): Promise<number> {
  const first = await listenAt('127.0.0.1', 0);
  const { port } = first.address() as AddressInfo;
  try {
    await listenAt('::1', port);
  } catch (error) {
    // With any other error, this machine has no such address, and needn't listen there.
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') return port;
    first.close();
    return listen();
  }
  return port;
}

async function listenAt(address: string, port: number): Promise<Server> {
  const server = createServer((request, response) => {
    answer(request, response).catch(() => response.destroy());
  });
  server.listen(port, address).unref();
  await once(server, 'listening');
  return server;
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const site = sites.get(request.headers.host ?? '');
  if (!site || !isFromWindow(request)) return refuse(response, 403);
  const path = readPath(request.url);
  const own = path?.startsWith(OWN) ? site.own.get(path.slice(OWN.length)) : undefined;
  const { range } = request.headers;
  if (own) return sendFile(response, own, { range });
  const handed = path && site.findHanded(path);
  if (handed) return sendFile(response, handed, { range, caching: 'no-cache' });
  if (isWebAddress(site.pages)) return passOn(request, response, site.pages);
  const file = path && (await find(site.pages, path));
  return file ? sendFile(response, file, { range }) : refuse(response, 404);
}

/**
 * Whether the request comes from the app's own window. The app's pages may only be shown in its
 * frame.
 */
function isFromWindow({ headers, url = '' }: IncomingMessage): boolean {
  const { origin, host } = headers;
  const from = headers['sec-fetch-site'] ?? 'none';
  const isWholePage = headers['sec-fetch-dest'] === 'document';
  return (
    (!origin || origin === `http://${host}`) &&
    (from === 'same-origin' || from === 'none') &&
    (!isWholePage || url.startsWith(OWN))
  );
}

function refuse(response: ServerResponse, status: number): void {
  response.writeHead(status).end();
}

function readPath(url = ''): string | undefined {
  try {
    return decodeURIComponent(url.split('?', 1)[0] ?? '').replaceAll('\\', '/');
  } catch {
    return undefined;
  }
}

/** A file in the folder, also after all links were followed. */
async function find(folder: string, path: string): Promise<string | undefined> {
  const wanted = join(folder, path);
  // On some systems a colon leads to another stream of the file.
  if (!isInside(folder, wanted) || /[:\0]/.test(path)) return undefined;
  const [home, file] = await Promise.all([realpath(folder), realpath(wanted)]).catch(() => []);
  return home && file && isInside(home, file) ? file : undefined;
}

/** The one part that a player asks for when its listener skips; undefined for the whole file. */
function partOf(range = '', size: number): { start: number; end: number } | undefined {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return start <= end ? { start, end } : undefined;
}

interface Sending {
  range?: string;
  caching?: string;
}

/** No other start of the app has this host, so what belongs to it stays the same. */
async function sendFile(
  response: ServerResponse,
  path: string,
  { range, caching = 'private, max-age=86400' }: Sending,
): Promise<void> {
  const found = await stat(path).catch(() => undefined);
  if (!found?.isFile()) return refuse(response, 404);
  const part = partOf(range, found.size);
  response.writeHead(part ? 206 : 200, {
    'Accept-Ranges': 'bytes',
    ...(part && { 'Content-Range': `bytes ${part.start}-${part.end}/${found.size}` }),
    'Content-Length': part ? part.end - part.start + 1 : found.size,
    'Content-Type': types[extname(path).slice(1).toLowerCase()] ?? 'application/octet-stream',
    // Keeps the secret host name from other servers.
    'Referrer-Policy': 'same-origin',
    'Cache-Control': caching,
  });
  await pipeline(createReadStream(path, part), response);
}

/** The server of the app's developer answers as if it were ours. */
async function passOn(
  request: IncomingMessage,
  response: ServerResponse,
  pages: string,
): Promise<void> {
  const { host } = new URL(pages);
  const { method, url: path } = request;
  const headers = { ...request.headers, host };
  const passed = requestFrom(pages, { method, path, headers });
  passed.on('error', () => (response.headersSent ? response.destroy() : refuse(response, 502)));
  passed.on('response', (answered) => {
    response.writeHead(answered.statusCode ?? 502, answered.headers);
    pipeline(answered, response).catch(() => {});
  });
  await pipeline(request, passed);
}

const types: Record<string, string> = {
  html: 'text/html',
  htm: 'text/html',
  css: 'text/css',
  txt: 'text/plain',
  xml: 'text/xml',
  js: 'text/javascript',
  mjs: 'text/javascript',
  json: 'application/json',
  wasm: 'application/wasm',
  map: 'application/json',
  pdf: 'application/pdf',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  ico: 'image/x-icon',
  bmp: 'image/bmp',
  woff: 'font/woff',
  woff2: 'font/woff2',
  ttf: 'font/ttf',
  otf: 'font/otf',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  mp4: 'video/mp4',
  webm: 'video/webm',
};
