import { constants, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

/** Entries that come together are written together: an app may cause thousands in a moment. */
const GATHER_MS = 50;
/** In characters, since the log was last emptied. Further entries are dropped. */
const LONGEST_LOG = 20_000_000;
/** Longer texts are cut, since an answer may contain a whole file. */
const LONGEST_TEXT = 10_000;

interface Log {
  length: number;
  waiting: string[];
  isWriting: boolean;
}

const logs = new Map<string, Log>();

function logAt(path: string): Log {
  const log = logs.get(path) ?? { length: 0, waiting: [], isWriting: false };
  logs.set(path, log);
  return log;
}

/** Makes a log, or empties it. */
export function emptyLog(path: string): void {
  Object.assign(logAt(path), { length: 0, waiting: [] });
  writeFileSync(path, '', { mode: 0o600 });
}

/**
 * Appends an entry to a log that is there already, and names the function so many calls up from here. What
 * proves who somebody is never gets into it.
 */
export function logWithCaller(path: string, depth: number, ...values: unknown[]): void {
  const log = logAt(path);
  if (log.length > LONGEST_LOG) return;
  const text = hideSecrets(values.map(toText).join(' '));
  const entry = `${timeText(new Date())} ${callerAt(depth)}\n${text}\n\n`;
  log.length += entry.length;
  log.waiting.push(entry);
  if (!log.isWriting) void write(path, log);
}

async function write(path: string, log: Log): Promise<void> {
  log.isWriting = true;
  while (log.waiting.length) {
    await wait(GATHER_MS);
    await append(path, log.waiting.splice(0).join('')).catch((error: unknown) =>
      console.warn('This log can’t be written:', error),
    );
  }
  log.isWriting = false;
}

async function append(path: string, text: string): Promise<void> {
  const file = await open(path, constants.O_WRONLY | constants.O_APPEND);
  await file.appendFile(text).finally(() => file.close());
}

const timeText = (date: Date) =>
  `${date.toLocaleString()}.${String(date.getMilliseconds()).padStart(3, '0')}`;

/** As "OnRequest(file:line:column)"; the place alone for a function without a name. */
function callerAt(depth: number): string {
  const line = new Error().stack?.split('\n')[depth];
  if (!line) return 'invalid params';
  const [, name, place = ''] = /^\s*at (?:(.*) \()?(.*?)\)?$/.exec(line) ?? [];
  const end = place.replace(/^.*[\\/]/, '');
  return name ? `${name}(${end})` : end;
}

function toText(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (typeof value !== 'object') return shorten(String(value));
  if ('stack' in value && typeof value.stack === 'string') return shorten(value.stack);
  try {
    return JSON.stringify(value, readable, 2);
  } catch (error) {
    return `${value} ${(error as Error).stack}`;
  }
}

const shorten = (text: string) =>
  text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT)}… (${text.length})` : text;

const SECRET = 'access_?token|encrypt|msgSignature';
const SECRET_HEADER = '(?:proxy-)?authorization|(?:set-)?cookie';

const secretName = new RegExp(`^(?:${SECRET}|${SECRET_HEADER})$`, 'i');

function readable(name: string, value: unknown): unknown {
  if (secretName.test(name)) return '***';
  return typeof value === 'string' ? shorten(value) : value;
}

/** What stands between a name and its value in a query, a header or JSON, also in JSON within JSON. */
const BETWEEN = String.raw`[\\"']*\s*(?:[=:]|%3D)\s*[\\"']*`;
const secretsInText = [
  new RegExp(String.raw`((?:${SECRET})${BETWEEN})(?:(?!%26)[^\\"'&\s,;}])+`, 'gi'),
  new RegExp(String.raw`((?:${SECRET_HEADER})${BETWEEN})[^\\"'\r\n]+`, 'gi'),
];

const hideSecrets = (text: string) =>
  secretsInText.reduce((rest, secret) => rest.replace(secret, '$1***'), text);
