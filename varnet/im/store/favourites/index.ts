/*
 * Fills the shared collection state with the user's favourites and carries out what he does with
 * them. Pages come from the plain list or from a search; their raw entries go through the reader
 * and are then merged into the list. Selecting a favourite fetches its messages, and deleting one
 * moves the selection on. Showing, hiding and searching all begin with a reset, which drops
 * answers still on their way and a search that is still waiting.
 */
import { debounce, uniqBy } from 'lodash-es';
import { action } from 'mobx';
import { isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { Latest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import type { GroupActions } from '../groups';
import { isLater } from '../ids';
import { io } from '../io';
import type { States } from '../states';
import { favouriteReader } from './reading';
import { addCollection } from './saving';
import type { CollectionState, FavouriteRecord } from './state';

export type { CollectionStatus, FavouriteRecord } from './state';

const PAGE = 15;
const SEARCH_DELAY_MS = 500;
const SECONDS = 3;

const fail = (answer: Rec, otherwise = ''): void =>
  void toast.error({ content: reasonOf(answer) || otherwise, duration: SECONDS });

/** A request that throws counts as one without an answer: the callers tell the user what went wrong. */
const answerOf = (asked: Promise<Rec>): Promise<Rec> => asked.catch(() => ({}));

/** By id, the largest first: that is the newest. */
const inOrder = (favourites: readonly FavouriteRecord[]): FavouriteRecord[] =>
  uniqBy(favourites, 'collect_id').sort((one, other) =>
    isLater(one.collect_id, other.collect_id) ? -1 : 1,
  );

/**
 * One way to fill the list. `load` passes the current state to `ask`, takes the raw entries out of
 * the answer with `found`, and falls back on `failed` when the answer gives no reason of its own.
 */
interface Source {
  ask(state: CollectionState): Promise<Rec>;
  found(answer: Rec): unknown[];
  failed(): string;
}

/**
 * Pages by id: the list runs from the largest id down, so its last entry marks where the next page
 * begins. An empty list sends an empty `last_id`.
 */
const everything: Source = {
  ask: ({ list: known }) =>
    io().collection.GoGetCollectionList({
      last_id: known.at(-1)?.collect_id ?? '',
      page_size: PAGE,
    }),
  found: ({ datas }) => list(datas),
  failed: () => getText('mycollection.listFailed', '获取收藏数据失败'),
};

/**
 * Pages by count: with 15 favourites listed, the next request starts from 15. Empty filters are
 * left out of the request.
 */
const matching: Source = {
  ask: ({ list: known, types, keyword }) =>
    io().collection.GoSearchCollectionList({
      from: known.length,
      size: PAGE,
      ...(types && { msg_type: types }),
      ...(keyword && { keyword }),
    }),
  found: ({ datas }) => list(record(datas).hits),
  failed: () => getText('mycollection.searchFailed', '搜索收藏数据失败'),
};

/** The user's favourites: messages that he has saved on the server. */
export function collectionActions(
  { collection: state, ...states }: Pick<States, 'collection' | 'session' | 'group'>,
  groups: Pick<GroupActions, 'getGroupInfo'>,
) {
  // Answers for an earlier list don't count once the list began anew.
  const lists = new Latest(() => loginText('uid'));
  const reader = favouriteReader(states, groups);
  const change = changes();

  const getCollectionMsgList = action(
    '获取某个收藏的消息列表',
    async (id: string): Promise<Rec | undefined> => {
      if (!id) return undefined;
      const counts = lists.join();
      const answer = await answerOf(io().collection.GoGetCollectionMsgList({ collect_id: id }));
      // `found` is undefined after a failed request, but also when the favourite has no messages.
      // Either way an `errMsg` is stored under the id.
      const [found] = isResSuccess(answer) ? await reader.completeDatas([answer.datas]) : [];
      const lost = getText('mycollection.messagesFailed', '收藏消息列表加载失败');
      const take = action(() =>
        state.collections.set(id, found ?? { errMsg: reasonOf(answer) || lost }),
      );
      if (counts()) take();
      return answer;
    },
  );

  // An empty id takes the selection away without a request.
  const switchCollection = action('切换当前选中', (id: string): void => {
    state.currId = id;
    void getCollectionMsgList(id);
  });

  const switchFirstCollection = (): void => {
    const [first] = state.list;
    if (first?.collect_id) switchCollection(first.collect_id);
  };

  // Loads the page that follows what is listed. The status is set before the first wait, while the
  // calling action still runs.
  async function load({ ask, found, failed }: Source): Promise<Rec> {
    const { list: known } = state;
    const counts = lists.join();
    state.status = known.length === 0 ? 'loading' : 'loadingNextPage';
    const answer = await answerOf(ask(state));
    const isDone = isResSuccess(answer);
    const page = isDone ? found(answer) : [];
    const favourites = await reader.completeDatas(page);
    // Asked only after the reader has finished, since the list may begin anew during either wait.
    // An outdated failure then shows no toast.
    if (!counts()) return answer;
    if (!isDone) fail(answer, failed());
    // Code behind an `await` is outside the calling action, so these changes need one of their
    // own.
    const take = action(() => {
      // Some may have been deleted meanwhile.
      if (favourites.length > 0) state.list = inOrder([...state.list, ...favourites]);
      // The raw page decides, not what the reader left of it: if 2 of 15 entries have no messages,
      // 13 are added and the status is still 'loaded'.
      if (!isDone) state.status = 'error';
      else if (state.list.length === 0 && page.length === 0) state.status = 'empty';
      else state.status = page.length < PAGE ? 'finish' : 'loaded';
      if (!state.currId) switchFirstCollection();
    });
    take();
    return answer;
  }

  const searchCollectionList = action('搜索并获得收藏列表', () => load(matching));

  const getCollectionList = action('获取收藏列表', () =>
    state.keyword || state.types ? searchCollectionList() : load(everything),
  );

  const loadSoon = debounce(() => void getCollectionList(), SEARCH_DELAY_MS);

  const clear = action('数据重置到初始状态', (show = false, keyword = '', types = ''): void => {
    lists.stop();
    loadSoon.cancel();
    state.collections.clear();
    Object.assign(state, { show, keyword, types, list: [], currId: '', status: 'loading' });
  });

  const forget = action((id: string): void => {
    // The place is looked up before the removal. When 7 goes from 9, 7, 5, place 1 then holds 5;
    // when 5 goes, place 2 is empty and 7 before it is taken.
    const at = state.list.findIndex(({ collect_id }) => collect_id === id);
    state.collections.delete(id);
    state.list = state.list.filter(({ collect_id }) => collect_id !== id);
    const next = state.list[at] ?? state.list[at - 1];
    if (state.currId === id) switchCollection(next?.collect_id ?? '');
    if (state.list.length > 0) return;
    // All loaded favourites were deleted, and there may be more.
    if (state.status === 'loaded') void getCollectionList();
    else state.status = 'empty';
  });

  /** Looks for a favourite where it should stand in the server's list. */
  async function find(id: string): Promise<Rec> {
    const at = state.list.findIndex(({ collect_id }) => collect_id === id);
    // Starts behind the favourite listed just before this one; without such a neighbour it starts
    // at the top.
    let last_id = state.list[at - 1]?.collect_id ?? '';
    for (;;) {
      const answer = await io().collection.GoGetCollectionList({ last_id, page_size: PAGE });
      const ids = list(answer.datas).map((one) => text(record(one).collect_id) ?? '');
      const isThere = ids.includes(id);
      const last = ids.at(-1);
      // Ids fall from page to page, so the search can end early. For id 50, a page ending at 60
      // leads on to the next, while one ending at 40 has passed the place. An empty page or one
      // that doesn't move on ends it too.
      if (isThere || !last || last === last_id || !isLater(last, id)) return { ...answer, isThere };
      last_id = last;
    }
  }

  return {
    init: () => clear(),
    clear,
    search: action('搜索收藏', (keyword = '', types = ''): void => {
      // The reset has to come first: it cancels the waiting search, and would cancel this one as
      // well if it came after.
      clear(true, keyword, types);
      loadSoon();
    }),
    showCollection: action('切换是否显示', (show: boolean): void => {
      clear(show);
      if (show) void getCollectionList();
    }),
    searchCollectionList,
    getCollectionList,
    getCollectionMsgList,
    addCollection,

    removeCollection: action('删除某个收藏', async (id: string): Promise<Rec | false> => {
      const answer = await answerOf(
        change(id, () => io().collection.GoRemoveCollection({ collect_id: id }), {
          ask: () => find(id),
          isDone: ({ isThere }) => isThere === false,
        }),
      );
      // The list is touched only once the server has agreed; until then the favourite stays where
      // it is.
      if (!isResSuccess(answer)) {
        fail(answer, getText('mycollection.removeFailed', '删除收藏失败'));
        return false;
      }
      forget(id);
      const content = getText('mycollection.removeSuccess', '收藏已删除');
      toast.success({ content, duration: SECONDS });
      return answer;
    }),

    switchCollection,
    switchFirstCollection,
    ...reader,
  };
}

export type CollectionActions = ReturnType<typeof collectionActions>;
