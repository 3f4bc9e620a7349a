import type { Rec } from '../types';

const MOST_PAGES = 1000;

/**
 * The answer to a first page, and those to all further ones. No page is asked for twice, since a
 * server in trouble may send its caller round in circles.
 */
export async function pages<Cursor extends object>(
  first: Rec,
  cursor: Cursor,
  next: (answer: Rec) => Cursor | undefined,
  ask: (cursor: Cursor) => Promise<Rec>,
): Promise<Rec[]> {
  const answers = [first];
  const asked = new Set([JSON.stringify(cursor)]);
  let wanted = next(first);
  while (wanted && answers.length < MOST_PAGES && !asked.has(JSON.stringify(wanted))) {
    asked.add(JSON.stringify(wanted));
    const answer = await ask(wanted);
    answers.push(answer);
    wanted = next(answer);
  }
  return answers;
}
