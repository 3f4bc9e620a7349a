/*
 * Searches organisations for people, either a few in each organisation or one organisation page by
 * page, and writes what is found to the contact state. A new keyword or `cid` goes through one
 * debounced run, which empties the list and then picks the kind of search by whether `cid` is set.
 * Both kinds hand their answers to the same `answers`, so stopping it covers both. Calling
 * `searchUsers` again without a new search adds the next page to the people already held.
 */
import { debounce } from 'lodash-es';
import { action } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../io';
import type { ContactState, CorpHits } from './state';

const SEARCH_DELAY_MS = 300;
const PAGE_SIZE = 20;
/** Shown of each organisation while all of them are. */
export const FEW = 3;

/**
 * A total that is missing, zero or no number gives way to the count of people at hand.
 */
function readCorp(value: unknown): CorpHits {
  const { cid, cn_name, total, hits } = record(value);
  const people = list(hits).map(record);
  return {
    cid: text(cid) ?? '',
    name: text(cn_name) ?? '',
    total: Number(total) || people.length,
    hits: people,
  };
}

/** Finds people who can be asked to become contacts. */
export function contactActions({ contact: state }: { contact: ContactState }) {
  const answers = new Latest();

  const searchCorps = async (): Promise<void> => {
    const { keyword } = state;
    const answer: Promise<Rec> = io().cloudContacts.GoSearchCorpsUser({ keyword, size: FEW });
    await answers.use(
      answer,
      action((found) => {
        state.loading = false;
        state.isFailed = !isResSuccess(found);
        if (state.isFailed) return;
        state.noMore = true;
        state.corpsList = list(found.datas)
          .map(readCorp)
          .map((corp) => ({ ...corp, hits: corp.hits.slice(0, FEW) }));
      }),
    );
  };

  const searchUsers = action('搜索公司下成员', async (): Promise<void> => {
    const { cid, keyword, corpsList } = state;
    if (!cid) return;
    Object.assign(state, { loading: true, isFailed: false });
    const held = corpsList.find((corp) => corp.cid === cid)?.hits ?? [];
    // The people held tell where the next page begins: with 20 held it asks from 20, with none
    // from 0.
    const query = { target_cid: cid, from: held.length, keyword, size: PAGE_SIZE };
    const answer: Promise<Rec> = io().cloudContacts.GoSearchCorpUser(query);
    await answers.use(
      answer,
      action((given) => {
        state.loading = false;
        state.isFailed = !isResSuccess(given);
        // The people found before stay on the screen.
        if (state.isFailed) return;
        const { datas } = given;
        const found = readCorp(datas);
        // A page of fewer than 20 is the last. After exactly 20 there may be more, so one further
        // question is needed to find out.
        state.noMore = found.hits.length < PAGE_SIZE;
        // The `cid` comes from the question, because the next page looks up the held people by it.
        state.corpsList = datas ? [{ ...found, cid, hits: [...held, ...found.hits] }] : [];
      }),
    );
  });

  const run = debounce(
    action((): void => {
      // Has to be empty before the search, or `searchUsers` would go on behind the results of the
      // old keyword.
      state.corpsList = [];
      state.noMore = false;
      void (state.cid ? searchUsers() : searchCorps());
    }),
    SEARCH_DELAY_MS,
  );

  const search = action('触发搜索', (): void => {
    // Answers to the previous search don't count any more.
    answers.stop();
    // Set ahead of the delay, so that the 300 ms of waiting already count as loading.
    Object.assign(state, { loading: true, isFailed: false });
    run();
  });

  const clear = action('清空', (): void => {
    // A run that still waits would otherwise start a search after everything has been emptied.
    run.cancel();
    answers.stop();
    Object.assign(state, {
      keyword: '',
      cid: '',
      corpsList: [],
      loading: false,
      noMore: false,
      isFailed: false,
    });
  });

  return {
    /** Somebody has become a contact, or is none any more, while he is on the screen. */
    setExternal: action('更新联系人关系', (uid: string, is_external_user: '0' | '1'): void => {
      const update = (hit: Rec) => (text(hit.uid) === uid ? { ...hit, is_external_user } : hit);
      state.corpsList = state.corpsList.map((corp) => ({ ...corp, hits: corp.hits.map(update) }));
    }),
    init: clear,
    clear,
    search,
    searchCorps,
    searchUsers,
    setKeyword: action('搜索关键词变更', (keyword: string): void => {
      // Blanks alone count as no keyword and also drop the chosen organisation. Any other keyword
      // is kept as typed, with its outer blanks.
      if (keyword.trim()) {
        state.keyword = keyword;
        search();
      } else clear();
    }),
    setCid: action('搜索目标企业变更', (cid: string): void => {
      state.cid = cid;
      search();
    }),
  };
}

export type ContactActions = ReturnType<typeof contactActions>;
