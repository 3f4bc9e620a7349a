import ondrel from 'ondrel';

/** Newer or older messages than those that the range names. */
export const NEWER = 1;
export const OLDER = 2;

export interface Range {
  pullType: number;
  /** Server ids. 0 stands for an open start, -1 for an open end. */
  start: string | number;
  end: string | number;
}

/** The last messages of a conversation. */
export const NEWEST: Range = { pullType: OLDER, start: 0, end: -1 };

/** The messages of a page in both directions have one end only: 0 stands for the other. */
const isHalf = ({ end }: Range): boolean => Number(end) === 0;

function ofPerson(range: Range): Range {
  if (!isHalf(range)) return range;
  const { pullType, start } = range;
  return pullType === NEWER ? { pullType, start, end: -1 } : { pullType, start: 0, end: start };
}

function ofApp(range: Range): Range {
  if (!isHalf(range)) return range;
  const { pullType, start } = range;
  if (pullType === NEWER) return { pullType, start, end: -1 };
  return { pullType, start: 0, end: String(BigInt(start) + 1n) };
}

/** Each type of conversation has its own way to write the range of a pull. */
export const rangeOf: Readonly<Record<string, (range: Range) => Range>> = {
  [ondrel.CONVERSATION_TYPE_SINGLE]: ofPerson,
  [ondrel.CONVERSATION_TYPE_GROUP]: (range) => range,
  [ondrel.CONVERSATION_TYPE_APP]: ofApp,
};
