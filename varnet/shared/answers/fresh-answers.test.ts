/*
 * Checks how an answer is told to be older than news that came while it was on its way. The marks
 * and counts of `freshAnswers` serve three uses here: asking again, sharing one request among
 * callers, and merging a list with what is known. No timers are involved: the tests set the order
 * of news and answers by hand.
 */
import { expect, test } from 'vitest';
import { exceptNews, freshAnswers } from './fresh-answers';
import { sharedRequests } from './shared-requests';

test('an answer is asked for again when news of the same thing has overtaken it, three times at most', async () => {
  const { ask, onNews } = freshAnswers();
  let asked = 0;
  const askWhile = async (thing: string, news: number) => {
    asked = 0;
    const { isOld } = await ask(async () => {
      asked += 1;
      // The news comes inside the request, after `ask` has set its mark, and so makes this very
      // answer old.
      if (asked <= news) onNews('name', thing);
    }, 'a');
    return [asked, isOld(), isOld('name'), isOld('picture')];
  };
  expect(await askWhile('b', 1)).toEqual([1, false, false, false]);
  expect(await askWhile('a', 1)).toEqual([2, false, false, false]);
  // News overtakes the third try too, and its answer is returned as old: in 'name' and as a whole,
  // but not in 'picture'.
  expect(await askWhile('a', 9)).toEqual([3, true, true, false]);
});

test('a request serves all who ask, until there is news', async () => {
  const news = freshAnswers();
  const answers: ((answer: string) => void)[] = [];
  const ask = sharedRequests(
    () => new Promise<string>((resolve) => answers.push(resolve)),
    news,
    () => 'me',
  );
  const early = [ask('a'), ask('a')];
  // News of 'b' leaves the open request for 'a' valid, so the third caller still joins it.
  news.onNews('name', 'b');
  early.push(ask('a'));
  news.onNews('name', 'a');
  const late = [ask('a'), ask('a')];
  // The second request is answered before the first. Each caller still gets the answer of the
  // request he joined.
  answers[1]?.('new');
  answers[0]?.('old');
  expect(await Promise.all([...early, ...late])).toEqual(['old', 'old', 'old', 'new', 'new']);
});

test('of a list, what has changed is as it is known here', () => {
  const { since, onNews } = freshAnswers();
  const isOld = since();
  onNews(['read', 'gone', 'new']);
  const told = ['first', 'read', 'gone', 'last'];
  const known = ['new!', 'read!', 'first!'];
  const idOf = (entry: string) => entry.replace('!', '');
  // 'first' had no news and stays as told, although 'first!' is known. 'gone' has news but no
  // known entry, so it drops out, and 'new!', which wasn't told, goes to the front.
  expect(exceptNews(told, known, idOf, isOld)).toEqual(['new!', 'first', 'read!', 'last']);
});
