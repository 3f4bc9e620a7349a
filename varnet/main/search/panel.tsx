/*
 * Shows what the search has found as a row of tabs, and decides what a tab says when it has no
 * rows. Each tab names its buckets, and `Found` looks into them before it lets the list through.
 * The tabs for messages and articles give way to a detail view while the store holds one. Choosing
 * a tab starts a search for it, and the keys are handled once for the whole panel.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type ReactNode, useRef } from 'react';
import { getText } from '../../shared/lang';
import { Tabs } from '../../shared/widgets/tabs';
import { store } from '../store';
import type { BucketName, TabName } from '../store/search';
import { AllResults, allBuckets } from './all-results';
import { SearchHistory } from './history';
import { useRowKeys } from './keys';
import { PagedList, SearchAppArticles, SearchMsgDetailList, SearchMsgResults } from './lists';
import './search.css';

const { state, action } = store;

/** The results, or what there is to say without any. */
const Found = observer(function Found({
  of: buckets,
  children,
}: {
  /**
   * Buckets that feed the tab. A single entry in one of them is enough to show the children.
   */
  of: readonly BucketName[];
  children: ReactNode;
}) {
  // The order of the cases below matters. Without a keyword, history or hint win over rows that
  // may be left. Rows win over a failure, so a later page that fails doesn't take away what is
  // already there.
  const { keyword, done, failed, loading, historyKeywords } = state.search;
  if (!keyword && historyKeywords.length > 0) return <SearchHistory />;
  if (!keyword) {
    const hint = getText('globalSearch.defaultHint', '搜索联系人、群聊、聊天记录、文件和公众号');
    return <p className="search-hint">{hint}</p>;
  }
  if (buckets.some((name) => state.search[name].list.length > 0)) return children;
  // While a retry is loading, the message gives way, and it returns only if `failed` still holds
  // afterwards.
  if (failed && !loading) {
    return (
      <p className="search-hint" role="alert">
        {getText('error.serverError', '连接服务器失败，请检查网络后重试')}
        <button
          type="button"
          className="panel-link-default"
          onClick={() => void action.search.triggerSearch()}
        >
          {getText('button.retry', '重试')}
        </button>
      </p>
    );
  }
  // Until the search is done an empty list proves nothing, so the tab stays blank instead of
  // claiming that there is no result.
  if (!done) return null;
  return <p className="search-hint">{getText('globalSearch.noResult', '没有找到相关结果')}</p>;
});

const MessageTab = observer(function MessageTab() {
  // Asks for rows, not for the chosen conversation: the groups stay in view until the first
  // messages of the detail are there.
  if (state.search.searchMsgDetail.list.length > 0) return <SearchMsgDetailList />;
  return (
    <Found of={['searchMsg']}>
      <SearchMsgResults stateKey="searchMsg" currTabKey="msg" />
    </Found>
  );
});

const ArticleTab = observer(function ArticleTab() {
  if (state.search.currAppId) return <SearchAppArticles />;
  return (
    <Found of={['searchAppMsg']}>
      <SearchMsgResults stateKey="searchAppMsg" currTabKey="appmsg" />
    </Found>
  );
});

/**
 * Called as a function, not used as a component, so that `Tabs` gets the pane itself as its child,
 * like the panes written out below.
 */
const pagedTab = (stateKey: BucketName, currTabKey: TabName, label: string) => (
  <Tabs.TabPane title={label}>
    <Found of={[stateKey]}>
      <PagedList stateKey={stateKey} currTabKey={currTabKey} label={label} />
    </Found>
  </Tabs.TabPane>
);

/** What the search has found, by kind. */
export const SearchResultPanel = observer(function SearchResultPanel() {
  // The key handler looks for the active rows below this element at each key press, so the ref
  // must stay on the element that holds all tabs.
  const panel = useRef<HTMLDivElement>(null);
  useRowKeys(panel);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus in the field
    <div
      ref={panel}
      className={classNames('search-panel', state.search.keyword && 'has-keyword')}
      onMouseDown={(event) => event.preventDefault()}
    >
      <Tabs
        defaultActiveKey={Number(state.search.currentTabKey)}
        callback={(place) => void action.search.triggerSearch({ tabId: String(place) })}
      >
        <Tabs.TabPane title={getText('globalSearch.all', '全部')}>
          <Found of={allBuckets}>
            <AllResults />
          </Found>
        </Tabs.TabPane>
        {pagedTab('searchUser', 'user', getText('globalSearch.friends', '联系人'))}
        {pagedTab('searchGroup', 'group', getText('globalSearch.group', '群聊'))}
        <Tabs.TabPane title={getText('globalSearch.message', '聊天记录')}>
          <MessageTab />
        </Tabs.TabPane>
        {pagedTab('v1FileMsgs', 'v1msg', getText('globalSearch.file', '文件'))}
        {pagedTab('searchApp', 'app', getText('globalSearch.app', '公众号'))}
        <Tabs.TabPane title={getText('globalSearch.appmsg', '公众号消息')}>
          <ArticleTab />
        </Tabs.TabPane>
      </Tabs>
    </div>
  );
});
