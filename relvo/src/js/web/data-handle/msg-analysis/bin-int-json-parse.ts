const QUOTE = 34;
const MINUS = 45;
const BACKSLASH = 92;

const isDigit = (code: number): boolean => code >= 48 && code <= 57;

// + - . e E
const isSign = (code: number): boolean =>
  code === 43 || code === MINUS || code === 46 || code === 101 || code === 69;

/** A double holds every whole number up to here; larger ones may have lost digits. */
const isSafe = (value: number): boolean => Math.abs(value) <= Number.MAX_SAFE_INTEGER;

/**
 * A long number as nearly all of them come, `"uid":7203118827331584001,`. It can't stand inside a
 * text: there a quote follows a backslash, and one that begins a text follows no letter. The digits
 * in small groups let the engine skip ahead.
 */
const LONG_MEMBER = /(\w":)([1-9]\d{3}\d{3}\d{3}\d{3}\d{3,})(?=[,}])/g;

/** What becomes of a number that is not safe, given as it was written. */
function convert(token: string, allNum: boolean): string {
  const isInteger = /^-?\d+$/.test(token);
  if (allNum) return `"${isInteger ? token : Number(token)}"`;
  const value = Number(token);
  const isExact = !isInteger || (Number.isFinite(value) && BigInt(value) === BigInt(token));
  return isExact ? token : `"${token}"`;
}

/** Puts the numbers that are not safe in quotes, wherever they stand. The text is known to be JSON. */
function quoteAll(text: string, allNum: boolean): string {
  const { length } = text;
  let quoted = '';
  let done = 0;
  let at = 0;
  while (at < length) {
    const code = text.charCodeAt(at++);
    if (code === QUOTE) {
      for (let inner = text.charCodeAt(at++); inner !== QUOTE; inner = text.charCodeAt(at++)) {
        if (inner === BACKSLASH) at++;
      }
    } else if (code === MINUS || isDigit(code)) {
      const start = at - 1;
      while (isDigit(text.charCodeAt(at)) || isSign(text.charCodeAt(at))) at++;
      const token = text.slice(start, at);
      if (isSafe(Number(token))) continue;
      quoted += text.slice(done, start) + convert(token, allNum);
      done = at;
    }
  }
  return quoted + text.slice(done);
}

/**
 * No honest record is nested this deep. Copying, storing or sending a deeper one could overflow the
 * stack.
 */
const DEEPEST = 500;

function deeper(depth: number): number {
  if (depth === DEEPEST) throw new RangeError('JSON text that goes too deep');
  return depth + 1;
}

/** Makes texts of a tree's numbers, in place. False when it met one that may have lost digits. */
function numbersToTexts(tree: object, depth = 0): boolean {
  const below = deeper(depth);
  if (Array.isArray(tree)) {
    for (let i = 0; i < tree.length; i++) {
      const value: unknown = tree[i];
      if (typeof value === 'number') {
        if (!isSafe(value)) return false;
        tree[i] = String(value);
      } else if (typeof value === 'object' && value && !numbersToTexts(value, below)) return false;
    }
    return true;
  }
  const record = tree as Record<string, unknown>;
  for (const key in record) {
    const value = record[key];
    if (typeof value === 'number') {
      if (!isSafe(value)) return false;
      record[key] = String(value);
    } else if (typeof value === 'object' && value && !numbersToTexts(value, below)) return false;
  }
  return true;
}

function isAllSafe(tree: unknown, depth = 0): boolean {
  if (typeof tree === 'number') return isSafe(tree);
  if (typeof tree !== 'object' || !tree) return true;
  const below = deeper(depth);
  return Object.values(tree).every((part) => isAllSafe(part, below));
}

function parseAsTexts(text: string): unknown {
  const root: unknown[] = [JSON.parse(text.replace(LONG_MEMBER, '$1"$2"'))];
  if (numbersToTexts(root)) return root[0];
  const again: unknown[] = [JSON.parse(quoteAll(text, true))];
  numbersToTexts(again);
  return again[0];
}

function parseExactly(text: string): unknown {
  const value: unknown = JSON.parse(text);
  return isAllSafe(value) ? value : JSON.parse(quoteAll(text, false));
}

/**
 * Parses JSON without losing a digit of a 64-bit number: every number becomes a text, or without
 * `allNum` only those that a number can't hold. What is no JSON text comes back as it is.
 */
export function binIntJsonParse(text: unknown, allNum = true): unknown {
  if (typeof text !== 'string' || text === '') return text;
  try {
    return allNum ? parseAsTexts(text) : parseExactly(text);
  } catch (error) {
    console.error(error);
    return text;
  }
}

Object.assign(globalThis, { _binIntJsonParse: binIntJsonParse });
