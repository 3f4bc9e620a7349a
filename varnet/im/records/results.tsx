import './results.css';
import { throttle } from 'lodash-es';
import { observer } from 'mobx-react';
import { type ComponentType, type RefObject, useEffect, useMemo } from 'react';
import { getText } from '../../shared/lang';
import { ListState, LoadFailed } from '../../shared/widgets/list-state';
import { Spinner } from '../../shared/widgets/spinner';
import type { MessageConversation } from '../message-view';
import { store } from '../store';
import type { RecordHit } from '../store/records';
import { RecordFileList } from './files';
import { RecordImageGrid } from './images';
import { RecordListView } from './messages';
import type { RecordSearch } from './search';
import { FILES, PICTURES } from './types';

export interface ResultsProps {
  hits: readonly RecordHit[];
  session: MessageConversation;
  /** What was searched for. */
  keyword: string;
}

const SCROLL_MS = 100;
/** Pixels from the end at which the next page is asked for. */
const NEAR_END = 200;

const VIEWS: Readonly<Record<string, ComponentType<ResultsProps>>> = {
  [FILES]: RecordFileList,
  [PICTURES]: RecordImageGrid,
};

function isNearEnd({ scrollHeight, scrollTop, clientHeight }: Element): boolean {
  return scrollHeight - (scrollTop + clientHeight) <= NEAR_END;
}

interface Props {
  search: RecordSearch;
  session: MessageConversation;
  box: RefObject<HTMLDivElement | null>;
}

/** What was found, in the view that suits its kind. */
export const Results = observer(function Results({ search, session, box }: Props) {
  const { list, total, done } = store.state.record;
  const { loading, hasFailed, keyword, msgType } = search;
  const follow = useMemo(
    () => throttle(() => box.current && isNearEnd(box.current) && search.loadMore(), SCROLL_MS),
    [search, box],
  );
  useEffect(() => () => follow.cancel(), [follow]);
  const isEmpty = list.length === 0;
  const View = VIEWS[msgType ?? ''] ?? RecordListView;
  const told = getText('records.total', '共$0条符合搜索条件的聊天记录', [total]);
  return (
    <>
      {!isEmpty && <p className="record-total">{told}</p>}
      <div ref={box} className="record-results record-content" onScroll={follow}>
        <View hits={list} session={session} keyword={keyword.trim()} />
        {loading && !done && isEmpty && <ListState />}
        {loading && !done && !isEmpty && (
          <div className="record-loading" role="status">
            <Spinner />
            Loading
          </div>
        )}
        {!loading && hasFailed && (
          <LoadFailed retry={() => (isEmpty ? search.search() : search.loadMore())} />
        )}
        {!loading && !hasFailed && isEmpty && (
          <ListState icon="none-found" text={getText('records.none', '无结果')} />
        )}
      </div>
    </>
  );
});
