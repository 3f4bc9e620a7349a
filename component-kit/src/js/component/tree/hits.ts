import type { NodeTable } from './nodes';
import { word } from './texts';
import type { HitGroup, SearchAnswer } from './types';

/** What the search panel knows. */
export interface Search {
  /** The typed text. */
  value: string;
  /** The last text that was searched for. */
  asked: string;
  list: HitGroup[];
  /** The current text has no answer yet. */
  loading: boolean;
  /** The first answer found nothing: what comes later for the same text is dropped. */
  scrollEnd: boolean;
  /** The hits on the screen are those of an older text. */
  isOld: boolean;
}

export const nothing: Search = {
  value: '',
  asked: '',
  list: [],
  loading: false,
  scrollEnd: false,
  isOld: false,
};

function patternOf(text: string): RegExp | undefined {
  const letters = text.replace(/[ \u3000]/g, '');
  try {
    return new RegExp([...letters].join('[^]*'));
  } catch {
    // The typed text is used as a pattern, and may be an incomplete one, such as "(".
    return undefined;
  }
}

/** The typed characters in their order, with anything between them. */
function searchLocally(text: string, nodes: NodeTable): HitGroup[] {
  const pattern = patternOf(text);
  const found = [...nodes.values()].filter(({ self }) => pattern?.test(self.name ?? ''));
  return [{ title: word('searchResult'), children: found.map(({ self }) => self) }];
}

/** Adds groups to a list; those with one title become one, where each key stands once. */
function merge(list: readonly HitGroup[], hits: readonly HitGroup[]): HitGroup[] {
  const merged = list.filter(({ children }) => children?.length).map((group) => ({ ...group }));
  for (const { title, children = [] } of hits) {
    const same = merged.find((group) => group.title === title);
    if (!same) {
      merged.push({ title, children: [...children] });
      continue;
    }
    const keys = new Set(same.children?.map(({ key }) => key));
    same.children = [...(same.children ?? []), ...children.filter(({ key }) => !keys.has(key))];
  }
  return merged;
}

const isAnswer = (answer: unknown): answer is SearchAnswer =>
  answer instanceof Object &&
  Boolean(Reflect.get(answer, 'val')) &&
  Array.isArray(Reflect.get(answer, 'hits'));

const orNothing = (search: Search): Search =>
  search.list.some(({ children }) => children?.length)
    ? search
    : { ...search, list: [{ title: word('searchNull'), children: [] }] };

/** The panel after an answer. Answers may come in any order, and several for one text. */
export const answered = (search: Search, answer: unknown, nodes: NodeTable): Search =>
  orNothing(after(search, answer, nodes));

function after(search: Search, answer: unknown, nodes: NodeTable): Search {
  const { value, list, loading, scrollEnd, isOld } = search;
  const done = { ...search, loading: false, isOld: false };
  if (typeof answer === 'string') return { ...done, list: searchLocally(answer, nodes) };
  if (!isAnswer(answer)) return { ...done, list: [] };
  const { val, hits } = answer;
  if (typeof val === 'string' && val !== value) {
    // These hits are for an older text: shown until the answer for the current one comes, but not
    // after that.
    return loading ? { ...search, list: merge([], hits), isOld: true } : search;
  }
  if (scrollEnd) return search;
  const isFirst = val === value && loading;
  if (!isFirst) return { ...done, list: merge([], hits) };
  return { ...done, list: merge(isOld ? [] : list, hits), scrollEnd: hits.length === 0 };
}
