/*
 * Lists the favourites under a search field and a row of type filters, and asks for more near the
 * bottom. The field and the filters each call `search` with the other's current value, so that
 * both apply together. `follow` asks for the next part, on scrolling and after a load that leaves
 * the list too short, and the store's status holds it back at the wrong moments. A click selects a
 * favourite for the content pane, and a right click offers to forward or delete it.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type MouseEvent, useEffect, useRef } from 'react';
import { getText } from '../../shared/lang';
import { dateFormat } from '../../shared/shared-utils';
import { RetryLink } from '../../shared/widgets/retry-link';
import { RightMenus } from '../../shared/widgets/right-menus';
import { SearchField } from '../../shared/widgets/search-field';
import { store } from '../store';
import type { CollectionStatus, FavouriteRecord } from '../store/favourites';
import { deleteCollection, forwardCollection } from './actions';
import { formatingMsg } from './preview';
import { typesConf } from './types';

/** Pixels that browsers lose by rounding. */
const TOLERANCE = 3;
/**
 * In these states `follow` asks for nothing: a request is under way, or the end is reached. After
 * an error it may ask again, so scrolling at the bottom acts as another try.
 */
const BUSY: readonly CollectionStatus[] = ['loading', 'loadingNextPage', 'finish'];

function endOf(status: CollectionStatus): string | undefined {
  const loading = getText('mycollection.loading', '加载中...');
  const ends: Partial<Record<CollectionStatus, string>> = {
    loading,
    loadingNextPage: loading,
    finish: getText('mycollection.finish', '加载完毕'),
  };
  // Other states have no entry, and the undefined result leaves the closing line out.
  return ends[status];
}

function openMenu(event: MouseEvent, favourite: FavouriteRecord): void {
  // Handlers further up don't see the event, and the browser's own menu stays away.
  event.stopPropagation();
  event.preventDefault();
  const forward = {
    key: 'forward',
    title: getText('mycollection.repeat', '转发'),
    onClick: () => forwardCollection(favourite),
  };
  const remove = {
    key: 'delete',
    title: getText('mycollection.remove', '删除'),
    onClick: () => void deleteCollection(favourite.collect_id),
  };
  RightMenus.show({
    top: event.clientY,
    left: event.clientX,
    list: [[forward], [remove]],
  });
}

const Item = observer(function Item({ favourite }: { favourite: FavouriteRecord }) {
  const { collect_id, msgs, name, tm_update } = favourite;
  // Each item reads the current id itself, so a new selection redraws the items without the pane
  // around them.
  const isActive = collect_id === store.state.collection.currId;
  // The count decides the look: a lone message may show its picture or file, while several become
  // one line each.
  const count = msgs.length;
  return (
    <li>
      <button
        type="button"
        className={classNames(isActive && 'active')}
        aria-current={isActive}
        onClick={() => store.action.collection.switchCollection(collect_id)}
        onContextMenu={(event) => openMenu(event, favourite)}
      >
        {msgs.map((message, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the messages have nothing but their order
          <span key={index} className={count === 1 ? 'c-single' : 'c-multi one-line'}>
            {formatingMsg({ ...message, count })}
          </span>
        ))}
        <small>
          <span className="one-line">
            {getText('mycollection.from', '来自：')}
            {name}
          </span>
          <time>{dateFormat(Number(tm_update) * 1000, 2)}</time>
        </small>
      </button>
    </li>
  );
});

const Types = observer(function Types() {
  // A click on the active type does nothing, since it would repeat the same search.
  const { keyword, types } = store.state.collection;
  return (
    <div className="fav-types">
      {typesConf().map(({ type, name }) => (
        <button
          key={type}
          type="button"
          className={classNames(type === types && 'active')}
          aria-pressed={type === types}
          onClick={() => type !== types && store.action.collection.search(keyword, type)}
        >
          {name}
        </button>
      ))}
    </div>
  );
});

/** All favourites, or those that are searched for. */
export const FavouriteListPane = observer(function FavouriteListPane() {
  const { keyword, types, list, status } = store.state.collection;
  const { search, getCollectionList } = store.action.collection;
  const box = useRef<HTMLDivElement>(null);
  const follow = () => {
    // The status is read from the store at the moment of the call, because the one from the last
    // render may be out of date when a scroll event arrives.
    if (!box.current || BUSY.includes(store.state.collection.status)) return;
    const { clientHeight, scrollTop, scrollHeight } = box.current;
    // With a height of 400, scrolled by 597.5 of 1000, the sum is 997.5 and would miss the end;
    // the tolerance makes it 1000.5. A list shorter than its box passes at once.
    if (clientHeight + scrollTop + TOLERANCE >= scrollHeight) void getCollectionList();
  };
  // Without enough to scroll, nobody could ask for the rest.
  // biome-ignore lint/correctness/useExhaustiveDependencies: also when some have been deleted
  useEffect(() => {
    // Effects run after the new rows are in the document, so their height is measured. If a page
    // doesn't fill the box, the next is asked for, and so on until it can scroll or the status is
    // no longer `loaded`.
    if (status === 'loaded') follow();
  }, [status, list]);
  // A failure is told at the end of the list only when there are rows above it.
  const end = endOf(status);
  return (
    <div className="fav-list-pane">
      <SearchField
        value={keyword}
        placeholder={getText('globalSearch.placehoder', '搜索')}
        onChange={(value) => search(value, types)}
      />
      <Types />
      <div ref={box} className="fav-list" onScroll={follow}>
        <ul>
          {list.map((favourite) => (
            <Item key={favourite.collect_id} favourite={favourite} />
          ))}
        </ul>
        {end && (
          <p className="fav-end" role="status">
            {end}
          </p>
        )}
        {status === 'error' && list.length > 0 && (
          <p className="fav-end" role="alert">
            {getText('mycollection.collectionNetError', '收藏加载失败，请检查网络')}
            <RetryLink onClick={() => void getCollectionList()} />
          </p>
        )}
      </div>
    </div>
  );
});
