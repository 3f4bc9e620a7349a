import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import busboy from 'busboy';
import { parse } from 'qs';
import { BadRequest } from './answer';
import { type Fields, isFields } from './fields';

/** A file of a multipart form, already on disk. Whoever wants it moves it away. */
export interface UploadedFile {
  field: string;
  name: string;
  type: string;
  path: string;
  size: number;
}

export interface Body {
  fields: Fields;
  files: UploadedFile[];
}

const MAX_TEXT_BYTES = 16 * 1024 * 1024;

/** Names such as `users[0][uid]` become nested records, as browsers’ forms write them. */
export function readForm(encoded: string): Fields {
  return parse(encoded, { arrayLimit: 10_000, parameterLimit: 100_000, depth: 20 });
}

async function readText(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    if (size > MAX_TEXT_BYTES) throw new BadRequest(413);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString('utf8');
}

async function readMultipart(request: IncomingMessage, folder: string): Promise<Body> {
  const pairs: string[] = [];
  const files: UploadedFile[] = [];
  const writing: Promise<void>[] = [];
  const form = busboy({ headers: request.headers, defParamCharset: 'utf8' });
  form.on('field', (name, value) => {
    pairs.push(`${encodeURIComponent(name)}=${encodeURIComponent(value)}`);
  });
  form.on('file', (field, stream, info) => {
    const file = { field, name: info.filename ?? '', type: info.mimeType, size: 0 };
    const path = join(folder, randomUUID());
    stream.on('data', (chunk: Buffer) => {
      file.size += chunk.length;
    });
    const written = pipeline(stream, createWriteStream(path)).then(() => {
      files.push({ ...file, path });
    });
    written.catch(() => rm(path, { force: true }));
    writing.push(written);
  });
  try {
    await pipeline(request, form);
    await Promise.all(writing);
  } catch (error) {
    await discard(files);
    throw error;
  }
  return { fields: readForm(pairs.join('&')), files };
}

/** Removes the files that nobody has taken. */
export async function discard(files: UploadedFile[]): Promise<void> {
  await Promise.all(files.map((file) => rm(file.path, { force: true })));
}

function readJson(body: string): Fields {
  try {
    const value: unknown = JSON.parse(body || '{}');
    if (isFields(value)) return value;
  } catch {}
  throw new BadRequest(400);
}

/** Reads a request of any of the three kinds; files go to the folder and never stay in memory. */
export async function readBody(request: IncomingMessage, folder: string): Promise<Body> {
  const type = request.headers['content-type'] ?? '';
  if (type.includes('multipart/form-data')) return readMultipart(request, folder);
  const body = await readText(request);
  if (type.includes('application/json')) return { fields: readJson(body), files: [] };
  return { fields: readForm(body), files: [] };
}
