/*
 * Builds the dialog in which people of other organisations are searched and offered as contacts.
 * What is typed goes to the contact store, and the organisations found come back through its
 * state, which the observers here read. Once a single organisation is chosen, scrolling near the
 * end of the list asks for its next page. The components keep no results of their own, so the
 * store's search is cleared when the dialog goes away.
 */
import './add-contact.css';
import { Modal, type ShowDom } from 'component-kit';
import { debounce } from 'lodash-es';
import { observer } from 'mobx-react';
import { type UIEvent, useEffect, useState } from 'react';
import { getText } from '../../shared/lang';
import { openDialog } from '../../shared/widgets/dialogs/own-layer';
import { LoadFailed } from '../../shared/widgets/list-state';
import { PanelTooltip } from '../../shared/widgets/panel-tooltip';
import { RetryLink } from '../../shared/widgets/retry-link';
import { SearchField } from '../../shared/widgets/search-field';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { loadingImage } from '../../shared/widgets/toast';
import { store } from '../store';
import { Corp } from './corp';

/**
 * Counted from the last scroll event that qualified: scrolling on near the end starts the wait
 * again, and one request follows.
 */
const PAGE_DELAY_MS = 300;
/** Pixels from the end at which the next page is asked for. */
const NEAR_END = 10;
/**
 * The only key for which onClickKey below returns true.
 */
const CLOSE = '-1';

/**
 * Taken from the store once, when the module loads, and called without their object, so they must
 * not depend on "this".
 */
const { clear, search, setKeyword, searchUsers } = store.action.contact;

const KeywordField = observer(function KeywordField() {
  const { keyword, loading } = store.state.contact;
  return (
    <SearchField
      value={keyword}
      placeholder={getText('addContact.placeholder', '姓名/用户账号/手机号/邮箱')}
      isBusy={loading}
      onChange={setKeyword}
    />
  );
});

function Hint() {
  const cluster =
    '集群是负责不同私有云之间进行数据互联互通的解决方案，加入集群后的组织内成员，可与集群内的其他组织进行成员互搜、添加联系人后建立单聊群聊。';
  return (
    <p className="addcontact-hint">
      {getText('addContact.hint', '支持搜索集群内其他组织的成员添加为联系人')}
      <PanelTooltip title={getText('addContact.cluster', cluster)} arrow={false}>
        <span>
          <SvgIcon type="iconwenhao" />
        </span>
      </PanelTooltip>
    </p>
  );
}

const Loading = () => (
  <>
    <img src={loadingImage} alt="" />
    {getText('addContact.loading', '加载中，请稍候...')}
  </>
);

/** What stands below the last person found. */
const End = observer(function End() {
  // Loading is checked before failure, so a retry shows that it is under way even if the old
  // failure is still set.
  const { loading, noMore, isFailed } = store.state.contact;
  if (loading) return <Loading />;
  if (isFailed) {
    return (
      <>
        {getText('error.serverError', '连接服务器失败，请检查网络后重试')}
        <RetryLink onClick={() => void searchUsers()} />
      </>
    );
  }
  return noMore
    ? getText('addContact.end', '已经是最后一个了')
    : getText('addContact.next', '- 加载更多 -');
});

/**
 * A failure shows up in one of two ways. With no organisation listed, LoadFailed runs the whole
 * search again; with people already listed they stay, and the link in End asks only for the page
 * that is missing.
 */
const List = observer(function List() {
  const { corpsList, loading, isFailed } = store.state.contact;
  // Kept in state so that one debounced function lasts as long as the list. One made at each
  // render would have a timer of its own, and several requests could slip through.
  const [loadMore] = useState(() => debounce(() => void searchUsers(), PAGE_DELAY_MS));
  // A page still waiting for its delay is dropped when the list goes away.
  useEffect(() => () => loadMore.cancel(), [loadMore]);

  const follow = ({ currentTarget }: UIEvent<HTMLElement>): void => {
    // Read at the moment of scrolling. Without a cid there are no further pages to ask for, and
    // after a failure scrolling doesn't try again: that is left to the retry link.
    const { cid, loading, noMore, isFailed } = store.state.contact;
    const { scrollTop, clientHeight, scrollHeight } = currentTarget;
    // With a height of 1000 and 400 of it visible, a scrollTop of 590 is enough, as 590 + 400 + 10
    // = 1000; 589 is not.
    const isNearEnd = scrollTop + clientHeight + NEAR_END >= scrollHeight;
    if (cid && !loading && !noMore && !isFailed && isNearEnd) loadMore();
  };
  return (
    <div className="addcontact-list" onScroll={follow}>
      {corpsList.map((corp) => (
        <Corp key={corp.cid} corp={corp} />
      ))}
      {corpsList.some(({ hits }) => hits.length > 0) && (
        <p className="list-end">
          <End />
        </p>
      )}
      {corpsList.length === 0 && isFailed && <LoadFailed retry={search} />}
      {corpsList.length === 0 && !isFailed && (
        <p className="state" role="status">
          {loading ? <Loading /> : getText('addContact.noResult', '没有符合条件的查询结果')}
        </p>
      )}
    </div>
  );
});

/** Finds people of other organisations. Their cards then send the request. */
export function AddContact({ rdom }: { rdom: ShowDom }) {
  // Nothing happens on mounting: clear is handed to React as the cleanup, and runs on unmounting.
  useEffect(() => clear, []);
  return (
    <Modal
      visible
      rdom={rdom}
      className="addcontact_modal"
      title={getText('addContact.title', '添加联系人')}
      btn={null}
      onClickKey={(key) => key === CLOSE}
    >
      <KeywordField />
      <Hint />
      <List />
    </Modal>
  );
}

export function addContact(): void {
  openDialog((layer) => <AddContact rdom={layer} />);
}
