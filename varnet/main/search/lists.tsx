import { observer } from 'mobx-react';
import { IScroll } from '../../shared/i-scroll';
import { getText } from '../../shared/lang';
import { store } from '../store';
import type { BucketName, SearchEntry, TabName } from '../store/search';
import { GroupHead } from './group-head';
import { SearchResultItem } from './item';
import { peerId } from './item-lines';

const { state, action } = store;

/** One kind of results, page by page. */
export const PagedList = observer(function PagedList({
  stateKey,
  currTabKey,
}: {
  stateKey: BucketName;
  currTabKey: TabName;
}) {
  const { list, noMore, page, inSelectIndex } = state.search[stateKey];
  return (
    <IScroll
      className="search-list"
      noReuest={noMore}
      onScrollToBottom={() => action.search.triggerSearch({ page: page + 1 })}
    >
      {list.map((entry, index) => (
        <SearchResultItem
          key={entry.svr_msg_id ?? peerId(entry)}
          data={entry}
          stateKey={stateKey}
          stateIndex={index}
          inSelect={index === inSelectIndex}
          currTabKey={currTabKey}
        />
      ))}
    </IScroll>
  );
});

/** Asks for all that was found in one conversation, or of one public account. */
function showAll(data: SearchEntry): void {
  const { getSearchMsgSingle, getSearchMsgGroup, getSearchAppMsg } = action.search;
  const { uid, gid, app_id } = data;
  if (uid) void getSearchMsgSingle({ id: uid, data });
  else if (gid) void getSearchMsgGroup({ id: gid, data });
  else if (app_id) void getSearchAppMsg({ app_id });
}

/** Messages by conversation, or articles by public account: the first few of each. */
export const SearchMsgResults = observer(function SearchMsgResults({
  stateKey,
  currTabKey,
}: {
  stateKey: 'searchMsg' | 'searchAppMsg';
  currTabKey: TabName;
}) {
  const { searchSize } = state.search;
  const { list, noMore, page, inSelectIndex } = state.search[stateKey];
  return (
    <IScroll
      className="search-list"
      noReuest={noMore}
      onScrollToBottom={() => action.search.triggerSearch({ page: page + 1 })}
    >
      {list.map((group, index) => (
        <section key={peerId(group)}>
          <GroupHead data={group}>
            {Number(group.total) > searchSize && (
              <button type="button" className="panel-link-default" onClick={() => showAll(group)}>
                {getText('globalSearch.total', '查看全部{text}条').replace(
                  '{text}',
                  () => group.total ?? '',
                )}
              </button>
            )}
          </GroupHead>
          {group.list?.slice(0, searchSize).map((entry, subIndex) => (
            <SearchResultItem
              key={entry.svr_msg_id ?? entry.msgid}
              data={entry}
              stateKey={stateKey}
              stateIndex={index}
              subIndex={subIndex}
              inSelect={index === inSelectIndex && subIndex === group.inSelectIndex}
              currTabKey={currTabKey}
            />
          ))}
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
        {list.map((entry, index) => (
          <SearchResultItem
            key={entry.svr_msg_id}
            data={entry}
            stateKey="searchMsgDetail"
            stateIndex={index}
            inSelect={index === inSelectIndex}
            currTabKey="msg"
          />
        ))}
      </IScroll>
    </div>
  );
});

/** All articles of one public account that were found. */
export const SearchAppArticles = observer(function SearchAppArticles() {
  const { currAppId, searchAppMsg } = state.search;
  const at = searchAppMsg.list.findIndex(({ app_id }) => app_id === currAppId);
  const account = searchAppMsg.list[at];
  if (!account) return null;
  const { list = [], noMore, page = 0, inSelectIndex } = account;
  const { getSearchAppMsg, setOpenAppId } = action.search;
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
        {list.map((entry, subIndex) => (
          <SearchResultItem
            key={entry.msgid}
            data={entry}
            stateKey="searchAppMsg"
            stateIndex={at}
            subIndex={subIndex}
            inSelect={at === searchAppMsg.inSelectIndex && subIndex === inSelectIndex}
            currTabKey="appmsg"
          />
        ))}
      </IScroll>
    </div>
  );
});
