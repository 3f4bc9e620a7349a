/*
 * Lists the earlier search words as buttons under a heading with a button that clears them. A left
 * click searches for the word again, a right click offers to delete that one word. The words live
 * in the store, and the observer draws the list again when they change. Each word is its own React
 * key, so the list must hold no word twice.
 */
import { observer } from 'mobx-react';
import { getText } from '../../shared/lang';
import { RightMenus } from '../../shared/widgets/right-menus';
import { ToolButton } from '../../shared/widgets/tool-button';
import { store } from '../store';

function searchAgain(keyword: string): void {
  const { setStatus, triggerSearch } = store.action.search;
  // Has to come before `triggerSearch`, which is given no word here.
  setStatus({ value: keyword, keyword, done: false });
  void triggerSearch();
}

/** What was searched for before; each word searches again. */
export const SearchHistory = observer(function SearchHistory() {
  const { clearHistoryKeyWord, delHistoryKeyWord } = store.action.search;
  const clear = getText('globalSearch.clearHistory', '清空搜索记录');
  return (
    <div className="search-history">
      <h3>
        {getText('globalSearch.history', '搜索历史')}
        <ToolButton icon="delete" title={clear} onClick={clearHistoryKeyWord} />
      </h3>
      {store.state.search.historyKeywords.map((keyword) => (
        <button
          key={keyword}
          type="button"
          className="one-line"
          title={getText('globalSearch.useKeyword', '使用关键词：') + keyword}
          onClick={() => searchAgain(keyword)}
          onContextMenu={(event) => {
            // Keeps the browser's own menu from opening over this one, which appears at the
            // pointer.
            event.preventDefault();
            const title = getText('globalSearch.deleteKeyword', '删除');
            const { clientX: left, clientY: top } = event;
            const onClick = () => delHistoryKeyWord(keyword);
            RightMenus.show({ left, top, list: [[{ title, onClick }]] });
          }}
        >
          {keyword}
        </button>
      ))}
    </div>
  );
});
