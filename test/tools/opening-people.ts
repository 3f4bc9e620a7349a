import type { UnwatchedPage } from './unwatched-page';

const RUNS = 4;

/** Notes how long each level of the organisation takes to be answered. */
const WATCH = `(() => {
  const { contacts } = __mainIo__;
  const ask = contacts.GoGetCorpData;
  contacts.GoGetCorpData = async (query) => {
    const start = performance.now();
    const answer = await ask.call(contacts, query);
    window.answered = performance.now() - start;
    return answer;
  };
})()`;

interface Department {
  /** The click. */
  open(): Promise<void>;
  /** One of its people, and how he is called. */
  person: string;
  name: string;
  /** Leaves everything as if nobody had opened it yet. */
  forget(): Promise<void>;
}

/**
 * In milliseconds: from the click on a department to its people, how much of that its answer takes, and the longest
 * pause meanwhile. Whatever else works on the machine only adds to them.
 */
export async function openingPeople(page: UnwatchedPage, department: Department) {
  const { open, person, name, forget } = department;
  await page.evaluate(WATCH);
  const runs: { shown: number; answered: number; pause: number }[] = [];
  while (runs.length < RUNS) {
    const shown = await page.timeTo(open, person, name);
    const answered = await page.evaluate<number>('answered');
    await forget();
    const pause = await page.longestTask(() => page.timeTo(open, person, name));
    await forget();
    runs.push({ shown, answered, pause });
  }
  const [quickest = { shown: 0, answered: 0 }] = runs.toSorted((a, b) => a.shown - b.shown);
  const { shown, answered } = quickest;
  return { shown, answered, pause: Math.min(...runs.map(({ pause }) => pause)) };
}
