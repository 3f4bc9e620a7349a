import { action } from 'mobx';
import { local } from '../../../shared/page/storage';
import { list, text } from '../../../shared/values/read';
import type { SearchState } from './state';

const KEY = 'hiskeyWords';
const OWNER = 'hiskeyWordsUid';
const LIMIT = 15;

const asideKey = (uid: string): string => `${KEY}_${uid}`;

/**
 * The keywords of the user who is logged in. Those of other users of this client are kept apart.
 */
export function storedKeywords(uid: string): string[] {
  if (!uid) return [];
  const owner = text(local.get(OWNER));
  if (owner !== uid) {
    if (owner) local.set(asideKey(owner), local.get(KEY));
    local.set(KEY, local.get(asideKey(uid)));
    local.remove(asideKey(uid));
    local.set(OWNER, uid);
  }
  return list(local.get(KEY)).filter((word) => typeof word === 'string');
}

/** The keywords that led somewhere. */
export function keywordHistory(state: SearchState) {
  const keep = (words: readonly string[]): void => {
    state.historyKeywords = words;
    local.set(KEY, words);
  };
  const without = (keyword: string): string[] =>
    state.historyKeywords.filter(
      (word) => word.toLocaleLowerCase() !== keyword.toLocaleLowerCase(),
    );

  return {
    addHistoryKeyWord: action('添加关键词到历史记录', (keyword: string): void => {
      if (keyword) keep([keyword, ...without(keyword)].slice(0, LIMIT));
    }),
    delHistoryKeyWord: action('删除指定关键词历史记录', (keyword: string): void =>
      keep(without(keyword)),
    ),
    clearHistoryKeyWord: action('清空关键词历史记录', (): void => {
      state.historyKeywords = [];
      local.remove(KEY);
    }),
  };
}
