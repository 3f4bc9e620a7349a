const QUOTE = 34;
const MINUS = 45;
const COLON = 58;
const BACKSLASH = 92;

const isDigit = (code: number): boolean => code >= 48 && code <= 57;

// + - . e E
const isSign = (code: number): boolean =>
  code === 43 || code === MINUS || code === 46 || code === 101 || code === 69;

/** A double holds every whole number up to here; larger ones may have lost digits. */
const isSafe = (value: number): boolean => Math.abs(value) <= Number.MAX_SAFE_INTEGER;

interface Source {
  /** Start and end of each number that is not safe, one after the other. */
  bounds: number[];
  /** How many members all records have, repeated ones included. */
  members: number;
}

/** Looks through a text that is known to be JSON. */
function scan(text: string): Source {
  const { length } = text;
  const bounds: number[] = [];
  let members = 0;
  let at = 0;
  while (at < length) {
    const code = text.charCodeAt(at++);
    if (code === QUOTE) {
      for (let inner = text.charCodeAt(at++); inner !== QUOTE; inner = text.charCodeAt(at++)) {
        if (inner === BACKSLASH) at++;
      }
    } else if (code === COLON) {
      members++;
    } else if (code === MINUS || isDigit(code)) {
      const start = at - 1;
      while (isDigit(text.charCodeAt(at))) at++;
      const isPlain = !isSign(text.charCodeAt(at));
      while (isDigit(text.charCodeAt(at)) || isSign(text.charCodeAt(at))) at++;
      // The largest safe number has 16 digits: most numbers are told apart by their length.
      const size = at - start;
      if (isPlain && size < 16) continue;
      if ((isPlain && size > 17) || !isSafe(Number(text.slice(start, at)))) bounds.push(start, at);
    }
  }
  return { bounds, members };
}

/** What becomes of a number that is not safe, given as it was written. */
function convert(token: string, allNum: boolean): string | number {
  const isInteger = /^-?\d+$/.test(token);
  if (allNum) return isInteger ? token : String(Number(token));
  const value = Number(token);
  const isExact = !isInteger || (Number.isFinite(value) && BigInt(value) === BigInt(token));
  return isExact ? value : token;
}

/** Replaces the numbers of a tree in place, and tells how the tree is made. */
function replaceNumbers(root: unknown[], replace: (value: number) => unknown) {
  let members = 0;
  let inOrder = true;
  const visitList = (list: unknown[]): void => {
    for (let i = 0; i < list.length; i++) {
      const value = list[i];
      if (typeof value === 'number') list[i] = replace(value);
      else if (typeof value === 'object' && value !== null) visit(value);
    }
  };
  const visitRecord = (record: Record<string, unknown>): void => {
    for (const key in record) {
      members++;
      // Names that are numbers come first in a record, wherever they were written.
      if (isDigit(key.charCodeAt(0))) inOrder = false;
      const value = record[key];
      if (typeof value === 'number') record[key] = replace(value);
      else if (typeof value === 'object' && value !== null) visit(value);
    }
  };
  const visit = (tree: object): void =>
    Array.isArray(tree) ? visitList(tree) : visitRecord(tree as Record<string, unknown>);
  visitList(root);
  return { members, inOrder };
}

/** Puts the numbers that are not safe in quotes, where they need it. */
function quote(text: string, bounds: number[], allNum: boolean): string {
  let quoted = '';
  let done = 0;
  for (let i = 0; i < bounds.length; i += 2) {
    const token = text.slice(bounds[i], bounds[i + 1]);
    const value = convert(token, allNum);
    quoted += text.slice(done, bounds[i]) + (typeof value === 'string' ? `"${value}"` : token);
    done = bounds[i + 1] ?? done;
  }
  return quoted + text.slice(done);
}

/**
 * Parses as usual, which is fast but loses digits, and puts the long numbers back from one look
 * through the text.
 */
function parse(text: string, allNum: boolean): unknown {
  const safe = (value: number): unknown => (allNum ? String(value) : value);
  let source: Source | undefined;
  let next = 0;
  const root: unknown[] = [JSON.parse(text)];
  const { members, inOrder } = replaceNumbers(root, (value) => {
    if (isSafe(value)) return safe(value);
    source ??= scan(text);
    next += 2;
    return convert(text.slice(source.bounds[next - 2], source.bounds[next - 1]), allNum);
  });
  if (!source || (inOrder && members === source.members)) return root[0];

  // Repeated or numeric names: the tree has another order than the text, so nothing fits.
  const again: unknown[] = [JSON.parse(quote(text, source.bounds, allNum))];
  replaceNumbers(again, safe);
  return again[0];
}

/**
 * Parses JSON without losing a digit of a 64-bit number: every number becomes a text, or without
 * `allNum` only those that a number can't hold. What is no JSON text comes back as it is.
 */
export function binIntJsonParse(text: unknown, allNum = true): unknown {
  if (typeof text !== 'string' || text === '') return text;
  try {
    return parse(text, allNum);
  } catch (error) {
    console.error(error);
    return text;
  }
}

Object.assign(globalThis, { _binIntJsonParse: binIntJsonParse });
