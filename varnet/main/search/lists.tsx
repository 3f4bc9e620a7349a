/*
 * Draws the lists inside the result tabs: plain pages, groups with their first few hits, and the
 * full hits of one conversation or account. All of them read their bucket from the search store
 * and hand the entries to `Rows`. Scrolling to the bottom asks the store for the page after the
 * current one, and the new entries come back through the observed state. "Show all" on a group
 * starts the request for its detail view, and "Back" resets the state that keeps this view open.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { IScroll } from '../../shared/widgets/i-scroll';
import { store } from '../store';
import type { BucketName, SearchEntry, TabName } from '../store/search';
import { GroupHead } from './group-head';
import { nameOf, peerId } from './item-lines';
import { Rows } from './rows';

/**
 * Taken once when the module loads. The fields below `state.search` must still be read inside the
 * observers, or a change would not draw them again.
 */
const { state, action } = store;

/**
 * `Name` narrows the bucket, so that a list of groups can't be given a bucket of another kind.
 */
interface ListProps<Name extends BucketName = BucketName> {
  stateKey: Name;
  currTabKey: TabName;
}

/** One kind of results, page by page. */
export const PagedList = observer(function PagedList({
  label,
  ...kind
}: ListProps & { label: string }) {
  const { list, noMore, page, inSelectIndex } = state.search[kind.stateKey];
  return (
    <IScroll
      className="search-list"
      noReuest={noMore}
      onScrollToBottom={() => action.search.triggerSearch({ page: page + 1 })}
    >
      <Rows {...kind} label={label} entries={list} selected={inSelectIndex} />
    </IScroll>
  );
});

/** Asks for all that was found in one conversation, or of one public account. */
function showAll(data: SearchEntry): void {
  // The first id that is set decides, in the order person, group, account. An entry without any of
  // them asks for nothing.
  const { getSearchMsgSingle, getSearchMsgGroup, getSearchAppMsg } = action.search;
  const { uid, gid, app_id } = data;
  if (uid) void getSearchMsgSingle({ id: uid, data });
  else if (gid) void getSearchMsgGroup({ id: gid, data });
  else if (app_id) void getSearchAppMsg({ app_id });
}

const ShowAll = ({ data }: { data: SearchEntry }) => (
  <button type="button" className="panel-link-default" onClick={() => showAll(data)}>
    {getText('globalSearch.total', '查看全部{text}条', { text: data.total ?? '' })}
  </button>
);

/** Messages by conversation, or articles by public account: the first few of each. */
export const SearchMsgResults = observer(function SearchMsgResults(
  kind: ListProps<'searchMsg' | 'searchAppMsg'>,
) {
  // Limits the rows of each group and decides on the link: with a size of 3, a total of 12 shows
  // three rows and the link, a total of 3 no link. A missing total becomes NaN, which is never
  // greater, so there is no link either.
  const { searchSize } = state.search;
  // The selection has two levels: this index names the group, and the group's own `inSelectIndex`
  // names the row in it. Other groups get undefined, so that one row at most is active.
  const { list, noMore, page, inSelectIndex } = state.search[kind.stateKey];
  return (
    <IScroll
      className="search-list"
      noReuest={noMore}
      onScrollToBottom={() => action.search.triggerSearch({ page: page + 1 })}
    >
      {list.map((group, index) => (
        <section key={peerId(group)}>
          <GroupHead data={group}>
            {Number(group.total) > searchSize && <ShowAll data={group} />}
          </GroupHead>
          <Rows
            {...kind}
            label={nameOf(group).name}
            entries={group.list?.slice(0, searchSize) ?? []}
            groupIndex={index}
            selected={index === inSelectIndex ? group.inSelectIndex : undefined}
          />
        </section>
      ))}
    </IScroll>
  );
});

const Back = ({ onClick }: { onClick: () => void }) => (
  <button type="button" className="panel-link-default" onClick={onClick}>
    {getText('globalSearch.back', '返回')}
  </button>
);

/** All messages that were found in one conversation. */
export const SearchMsgDetailList = observer(function SearchMsgDetailList() {
  const { list, data, noMore, page, inSelectIndex } = state.search.searchMsgDetail;
  if (!data) return null;
  const { getSearchMsgGroup, getSearchMsgSingle, resetMsgDetail } = action.search;
  // Repeats the request for the same conversation with the next page: after page 2 it asks for
  // page 3.
  const next = async () => {
    const { gid, uid } = data;
    if (gid) await getSearchMsgGroup({ id: gid, data, page: page + 1 });
    else if (uid) await getSearchMsgSingle({ id: uid, data, page: page + 1 });
  };
  return (
    <div className="search-all">
      <GroupHead data={data}>
        <Back onClick={resetMsgDetail} />
      </GroupHead>
      <IScroll className="search-list" noReuest={noMore} onScrollToBottom={next}>
        <Rows
          label={nameOf(data).name}
          entries={list}
          stateKey="searchMsgDetail"
          selected={inSelectIndex}
          currTabKey="msg"
        />
      </IScroll>
    </div>
  );
});

/** All articles of one public account that were found. */
export const SearchAppArticles = observer(function SearchAppArticles() {
  const { currAppId, searchAppMsg } = state.search;
  // The store keeps only the id of the open account. If the list no longer holds it, `at` is -1,
  // `account` is undefined and nothing is drawn.
  const at = searchAppMsg.list.findIndex(({ app_id }) => app_id === currAppId);
  const account = searchAppMsg.list[at];
  if (!account) return null;
  // An account that has no page yet counts as page 0, so scrolling asks for page 1.
  const { list = [], noMore, page = 0, inSelectIndex } = account;
  const { getSearchAppMsg, setOpenAppId } = action.search;
  // The rows stay in the bucket `searchAppMsg` with `at` as their group, so the keys find an
  // article as `list[at].list[index]`. "Back" sets the id to 0, which `ArticleTab` takes as no
  // open account.
  return (
    <div className="search-all">
      <GroupHead data={account}>
        <Back onClick={() => setOpenAppId(0)} />
      </GroupHead>
      <IScroll
        className="search-list"
        noReuest={noMore}
        onScrollToBottom={() => getSearchAppMsg({ app_id: account.app_id, page: page + 1 })}
      >
        <Rows
          label={nameOf(account).name}
          entries={list}
          stateKey="searchAppMsg"
          groupIndex={at}
          selected={at === searchAppMsg.inSelectIndex ? inSelectIndex : undefined}
          currTabKey="appmsg"
        />
      </IScroll>
    </div>
  );
});
