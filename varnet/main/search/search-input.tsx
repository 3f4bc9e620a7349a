import { classNames } from 'component-kit/class-names';
import { emptyField } from 'component-kit/kept-focus';
import { useTyped } from 'component-kit/use-typed';
import { debounce } from 'lodash-es';
import { observer } from 'mobx-react';
import { type InputHTMLAttributes, useEffect, useRef, useState } from 'react';
import { getText } from '../../shared/lang';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { loadingImage } from '../../shared/widgets/toast';
import { ToolButton } from '../../shared/widgets/tool-button';
import { store } from '../store';

/** Takes the keys of a fast hand together, and is too short to wait for. */
const SEARCH_DELAY_MS = 50;

interface SearchInputProps
  extends Pick<
    InputHTMLAttributes<HTMLInputElement>,
    'className' | 'autoFocus' | 'onClick' | 'onFocus' | 'onMouseDown' | 'onMouseUp'
  > {
  /** "auto" shows it only while there is a text. */
  showCloseIcon?: boolean | 'auto';
  onClose?(): void;
}

/** The field of the client's search: what is typed in one shows in all of them. */
export const SearchInput = observer(function SearchInput({
  className,
  autoFocus = false,
  showCloseIcon = true,
  onClose,
  ...handlers
}: SearchInputProps) {
  const { value, loading } = store.state.search;
  const { setStatus, clearSearchResult, triggerSearch, destroy } = store.action.search;
  const isWaiting = useRef(false);
  const [search] = useState(() =>
    debounce(() => {
      isWaiting.current = false;
      void triggerSearch();
    }, SEARCH_DELAY_MS),
  );
  useEffect(
    () => () => {
      search.cancel();
      destroy();
    },
    [search, destroy],
  );

  const look = (typed: string): void => {
    const keyword = typed.trim();
    if (keyword === store.state.search.keyword) {
      setStatus({ value: typed });
      return;
    }
    setStatus({ value: typed, keyword, done: false });
    if (!keyword) clearSearchResult();
    isWaiting.current = true;
    search();
  };

  const typed = useTyped(value, look);
  const placeholder = getText('globalSearch.placehoder', '搜索');
  const clear = getText('globalSearch.clear', '清空');
  const canClear = showCloseIcon === 'auto' ? value !== '' : showCloseIcon;
  return (
    <label className={classNames('search-field', className)}>
      {loading ? <img className="icon" src={loadingImage} alt="" /> : <SvgIcon type="iconsousuo" />}
      <input
        {...handlers}
        role="combobox"
        aria-expanded
        aria-autocomplete="list"
        {...typed}
        placeholder={placeholder}
        aria-label={placeholder}
        // biome-ignore lint/a11y/noAutofocus: the layer opens to be typed in
        autoFocus={autoFocus}
        tabIndex={autoFocus ? 0 : -1}
        spellCheck={false}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || !isWaiting.current) return;
          // The rows still belong to the last text: Enter starts the new search instead of opening
          // one of them.
          event.stopPropagation();
          search.flush();
        }}
      />
      {canClear && (
        <ToolButton
          icon="iconqingchusousuowenzi"
          tabIndex={-1}
          title={clear}
          onClick={(event) => emptyField(event, () => onClose?.())}
        />
      )}
    </label>
  );
});
