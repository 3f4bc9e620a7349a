/*
 * Puts the search field at the top of a list, with the results in a dropdown below it and a menu
 * for new groups and contacts beside it. The text and the results live in the search store; only
 * whether the dropdown is open is kept here. Focus or the `searchView` event opens it, and a click
 * outside, Esc or the same event closes it. Closing keeps the text, while the icon in the field
 * clears it.
 */
import { Dropdown, Menu } from 'component-kit';
import { holdEsc } from 'component-kit/esc';
import { RegionContext, useOutside } from 'component-kit/outside';
import { useStable } from 'component-kit/use-stable';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { im, main } from '../../shared/page/event-names';
import { ToolButton } from '../../shared/widgets/tool-button';
import { event } from '../event/bus';
import { store } from '../store';
import { SearchResultPanel } from './panel';
import { SearchInput } from './search-input';

interface SearchProps {
  onClick?(event: MouseEvent): void;
}

/**
 * Searches at once, without the delay that typing has. The state must be set first, because
 * `triggerSearch` gets no text here. " ab " stays as typed in the field and is looked up as "ab",
 * and `done: false` holds back the "no result" hint.
 */
function search(text: string): void {
  const { setStatus, triggerSearch } = store.action.search;
  setStatus({ value: text, keyword: text.trim(), done: false });
  void triggerSearch();
}

/**
 * Leaves the dropdown as it is: without a keyword the panel shows the history or the hint.
 */
function clear(): void {
  const { setStatus, clearSearchResult } = store.action.search;
  setStatus({ value: '', keyword: '' });
  clearSearchResult();
}

/** Ways to somebody new. */
function AddMenu() {
  const items = [
    { name: im.createGroup, text: getText('globalSearch.createGroup', '创建群聊') },
    { name: im.addContact, text: getText('globalSearch.addContact', '添加联系人') },
  ];
  // Names the button after its entries, by default "创建群聊、添加联系人", so a new entry shows up in the
  // title by itself.
  const title = items.map(({ text }) => text).join(getText('globalSearch.and', '、'));
  return (
    <Dropdown
      trigger="click"
      placement="bottomLeft"
      overlay={
        <Menu>
          {items.map(({ name, text }) => (
            <Menu.Item key={name} onClick={() => event.emit(name)}>
              {text}
            </Menu.Item>
          ))}
        </Menu>
      }
    >
      <ToolButton icon="iconfaqiqunliao" title={title} aria-haspopup="menu" />
    </Dropdown>
  );
}

/** The search at the top of a list. What it finds hangs below its field. */
export function Search({ onClick }: SearchProps) {
  const [visible, setVisible] = useState(false);
  /** The button went down in the field: who selects text there may let it go anywhere. */
  const isPressed = useRef(false);
  const root = useRef<HTMLDivElement>(null);

  // The field must lose the focus as well. The dropdown opens on focus, and a click into a field
  // that still has it would fire no such event.
  const close = useStable(() => {
    setVisible(false);
    root.current?.querySelector('input')?.blur();
  });
  const region = useOutside(
    visible,
    ({ target }) => {
      // Read and reset in one go. If the button goes down in the field and up elsewhere, the field
      // sees no mouseup, and the click lands outside: this one is let pass, and the next one
      // closes. A click in a context menu doesn't close either.
      const wasPressed = isPressed.current;
      isPressed.current = false;
      const isMenu = target instanceof Element && target.closest('.right-menus');
      if (!wasPressed && !isMenu) close();
    },
    ['click'],
  );
  // Esc is held only while the dropdown is open. What `holdEsc` returns serves as the cleanup and
  // releases it again.
  useEffect(() => (visible ? holdEsc(close, 'SearchBox') : undefined), [visible, close]);

  useEffect(() => {
    const onSearchView = (isShown: boolean, text?: string) => {
      // In the desktop client, the search opens as a layer over the whole window instead.
      if (isShown && !packConfig.isDesktop) setVisible(true);
      else close();
      // Runs in the desktop client too: the layer reads the same store and so shows this text and
      // its results.
      if (text) search(text);
    };
    event.on(main.searchView, onSearchView);
    return () => event.off(main.searchView, onSearchView);
  }, [close]);

  return (
    <RegionContext value={region}>
      <div ref={root} className="search-box">
        <div ref={region.add} className="search-box-field">
          <Dropdown
            visible={visible}
            disabledEscEvt
            trigger="click"
            overlay={<SearchResultPanel />}
            overlayProps={{ className: 'search-drop' }}
          >
            <SearchInput
              showCloseIcon="auto"
              onClose={clear}
              onClick={onClick}
              onFocus={() => setVisible(true)}
              onMouseDown={() => {
                isPressed.current = true;
              }}
              onMouseUp={() => {
                isPressed.current = false;
              }}
            />
          </Dropdown>
        </div>
        <AddMenu />
      </div>
    </RegionContext>
  );
}
