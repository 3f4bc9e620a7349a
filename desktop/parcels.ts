import { randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

const KEPT_MS = 60_000;

/** Bytes for pages to fetch, each under a random name that only the receiving page knows. */
const waiting = new Map<string, Uint8Array[]>();

const server = createServer((request, response) => {
  const name = request.url?.slice(1) ?? '';
  const parts = waiting.get(name);
  waiting.delete(name);
  response.writeHead(parts ? 200 : 404, { 'Access-Control-Allow-Origin': '*' });
  for (const part of parts ?? []) response.write(part);
  response.end();
});

let address: Promise<string> | undefined;

/**
 * Opens the port of this machine on which pages fetch large values: the debugging pipe takes seconds for
 * what goes past it in milliseconds.
 */
export function openParcels(): Promise<string> {
  address ??= new Promise((resolve) => {
    server.listen(0, '127.0.0.1', () => {
      server.unref();
      resolve(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
    });
  });
  return address;
}

/** Leaves bytes for one page to fetch, once and soon. */
export function leaveParcel(parts: Uint8Array[]): string {
  const name = randomBytes(16).toString('hex');
  waiting.set(name, parts);
  setTimeout(() => waiting.delete(name), KEPT_MS).unref();
  return name;
}
