/*
 * Turns the body of an HTTP request into one shape, nested fields plus uploaded files. `readBody`
 * chooses the reader by content type, and the multipart reader rewrites its text parts as a query
 * string, so that `readForm` nests names the same way for both kinds of form. The files in a
 * returned body are the caller's to discard.
 */
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import busboy from 'busboy';
import { parse } from 'qs';
import { BadRequest } from './answer';
import { type Fields, isFields } from './fields';
import { UploadedFile } from './uploaded-file';

export interface Body {
  fields: Fields;
  files: UploadedFile[];
}

const MAX_TEXT_BYTES = 16 * 1024 * 1024;

/** Names such as `users[0][uid]` become nested records, as browsers’ forms write them. */
export function readForm(encoded: string): Fields {
  // Past `arrayLimit` qs builds a record with index keys instead of a list, which `texts` and
  // `records` would read as empty.
  return parse(encoded, { arrayLimit: 10_000, parameterLimit: 100_000, depth: 20 });
}

async function readText(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    // Counted while chunks arrive, so an oversized body is given up before it is held whole.
    size += chunk.length;
    if (size > MAX_TEXT_BYTES) throw new BadRequest(413);
    chunks.push(chunk);
  }
  // Joined before decoding, as a character of several bytes may be split between two chunks.
  return Buffer.concat(chunks).toString('utf8');
}

async function readMultipart(request: IncomingMessage, folder: string): Promise<Body> {
  const pairs: string[] = [];
  const files: UploadedFile[] = [];
  const reading: Promise<void>[] = [];
  const form = busboy({ headers: request.headers, defParamCharset: 'utf8' });
  form.on('field', (name, value) => {
    // Escaping keeps separators inside a value: `a[b]` with `x&y` becomes `a%5Bb%5D=x%26y`.
    pairs.push(`${encodeURIComponent(name)}=${encodeURIComponent(value)}`);
  });
  form.on('file', (field, stream, { filename, mimeType }) => {
    const head = { field, name: filename ?? '', type: mimeType };
    const read = UploadedFile.from(head, stream, folder).then((file) => {
      files.push(file);
    });
    // Errors are thrown by `Promise.all` below. Without this line, Node would report them as
    // unhandled before that.
    read.catch(() => {});
    reading.push(read);
  });
  try {
    await pipeline(request, form);
    // The form may be parsed to its end while files are still being stored.
    await Promise.all(reading);
  } catch (error) {
    await Promise.all(files.map((file) => file.discard()));
    throw error;
  }
  return { fields: readForm(pairs.join('&')), files };
}

function readJson(body: string): Fields {
  try {
    const value: unknown = JSON.parse(body || '{}');
    if (isFields(value)) return value;
  } catch {}
  throw new BadRequest(400);
}

/** Reads a request of any of the three kinds; large files go to the folder. */
export async function readBody(request: IncomingMessage, folder: string): Promise<Body> {
  const type = request.headers['content-type'] ?? '';
  if (type.includes('multipart/form-data')) return readMultipart(request, folder);
  const body = await readText(request);
  if (type.includes('application/json')) return { fields: readJson(body), files: [] };
  return { fields: readForm(body), files: [] };
}
