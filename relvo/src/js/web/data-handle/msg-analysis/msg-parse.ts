import { get, has, set } from 'lodash-es';
import memoizeOne from 'memoize-one';
import { binIntJsonParse } from './bin-int-json-parse';

type Path = string | readonly string[];

function parsePaths(payload: unknown, ...paths: Path[]): unknown {
  const parsed = binIntJsonParse(payload);
  try {
    for (const path of paths) {
      if (has(parsed, path)) set(Object(parsed), path, binIntJsonParse(get(parsed, path)));
    }
  } catch (error) {
    console.warn(error);
  }
  return parsed;
}

/**
 * Parses a payload and the JSON texts inside it, in place. Every push is offered to many filters in
 * turn, which ask for the same: only the first of them does the work.
 */
export const msgParse = memoizeOne(parsePaths);
