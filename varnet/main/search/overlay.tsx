import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { keepTabInside, useFocusInside } from 'component-kit/focus';
import { front } from 'component-kit/front';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { useEffect, useRef, useState } from 'react';
import { main } from '../../shared/page/event-names';
import { event } from '../event/bus';
import { store } from '../store';
import { SearchResultPanel } from './panel';
import { SearchInput } from './search-input';

/** As long as the layer takes to go: `--slow`. */
const CLOSING_MS = 300;

/** The search over the whole window, as the shortcut and the menus open it. */
export const SearchOverlay = observer(function SearchOverlay() {
  const [isClosing, setClosing] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const close = useStable(() => {
    if (timer.current) return;
    const { setStatus, clearSearchResult } = store.action.search;
    setStatus({ value: '', keyword: '' });
    clearSearchResult();
    setClosing(true);
    timer.current = setTimeout(() => event.emit(main.searchView, false), CLOSING_MS);
  });

  const box = useRef<HTMLElement>(null);
  useFocusInside(box, !isClosing && !store.state.search.hasOpened, 'input');
  useEffect(() => {
    const releaseEsc = holdEsc(close, 'SearchGlobal');
    // Esc that cancels a word in an input method, or closes something above the search, must not
    // close the search as well, although its keyup arrives here.
    let isForOthers = false;
    const onKeyDown = ({ isComposing }: KeyboardEvent) => {
      isForOthers = isComposing || (box.current !== null && !front.isFree(box.current));
    };
    // Esc closes the search even if the user has switched off that Esc closes things.
    const onKeyUp = ({ key }: KeyboardEvent) => key === 'Escape' && !isForOthers && close();
    addEventListener('keydown', onKeyDown, true);
    document.addEventListener('keyup', onKeyUp);
    return () => {
      releaseEsc();
      removeEventListener('keydown', onKeyDown, true);
      document.removeEventListener('keyup', onKeyUp);
      clearTimeout(timer.current);
    };
  }, [close]);

  return (
    <search
      ref={box}
      tabIndex={-1}
      className={classNames('search-overlay', isClosing && 'is-closing')}
      onKeyDown={keepTabInside}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Esc does the same */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: Esc does the same */}
      <div className="search-mask" onClick={close} />
      <div className="search-layer">
        <SearchInput autoFocus onClose={close} />
        <SearchResultPanel />
      </div>
    </search>
  );
});
