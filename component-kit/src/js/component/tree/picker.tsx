/*
 * Draws a modal dialog with a tree, a search and a list of what is chosen, and handles its
 * keyboard in one place. A `PickerModel` holds the nodes and the choice and changes them in place;
 * its version number tells React when to draw again. Properties flow into the model after
 * rendering, while presses flow back through `onCheck` and `onExpand`. The search is state of the
 * component, since it decides whether the keys move through the hits or through the tree. A press
 * on a bottom button hands the current choice to the screen.
 */
import {
  type KeyboardEvent,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { page } from '../../config/page';
import { prefixTree } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { holdEsc } from '../../util/esc';
import { keepTabInside, useFocusInside } from '../../util/focus';
import { selectWords } from '../../util/kept-focus';
import { useStable } from '../../util/use-stable';
import { Icon } from '../icon';
import { Loading } from '../loading';
import { Watermark } from '../watermark';
import { BottomBox } from './bottom-box';
import { useCursor } from './cursor';
import { nothing, type Search } from './hits';
import { PickerModel } from './model';
import { canTick, type Row, rowsOf } from './rows';
import { canPick, linesOf, SearchBox, SearchList } from './search';
import { SelectedList } from './selected-list';
import { table, word } from './texts';
import { press, TreeList } from './tree-list';
import type { PickerButton, TreeProps } from './types';

/**
 * A function, so that the words are looked up when a picker is drawn and not when the module
 * loads. The primary type also matters: it is what gets the loading mark while departments are
 * still being loaded.
 */
const standardButtons = (): PickerButton[] => [
  { txt: word('bottomBtnOk'), key: 'ok', type: 'primary' },
  { txt: word('bottomBtnCancel'), key: 'cancel' },
];

function useModel(props: TreeProps): PickerModel {
  // The function form builds the model once. Later properties reach it only through `update`,
  // which keeps what the user has ticked.
  const [model] = useState(() => new PickerModel(props));
  // Runs after every render, without a dependency list, so that the model calls the newest
  // callbacks. It can't move into the render itself, because `update` may notify the listeners,
  // and that would set off a redraw in the middle of one.
  useLayoutEffect(() => model.update(props));
  // The nodes are changed in place, so comparing them would show no difference. The version is a
  // number that grows with each redraw, which makes it a fit snapshot.
  useSyncExternalStore(model.subscribe, model.getVersion);
  return model;
}

/** The tree with its keyboard. A picker that has one list only begins at its first row. */
function useTree(model: PickerModel, isWhole: boolean) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the model counts its changes
  const rows = useMemo(() => rowsOf(model.list, model.roots), [model, model.version]);
  // Without `tree`, a lone root may only be the first of several, so it isn't yet treated as the
  // one list.
  const hasOneList = isWhole && model.roots.length === 1;
  // The cursor stops at rows that can be ticked or opened. A single root that is already open is
  // passed over unless it can be ticked, so that the cursor goes to what is in it.
  const isStop = (row: Row) =>
    canTick(row) ||
    (row.place.state.isExpand && !(hasOneList && row.depth === 0 && row.place.state.expand));
  // Gives indexes into `rows`, not rows: if row 0 is the open single root and rows 1 and 2 can be
  // ticked, the stops are 1 and 2.
  const stops = rows.flatMap((row, at) => (isStop(row) ? at : []));
  const ids = rows.map(({ id }) => id);
  return { rows, cursor: useCursor(ids, stops, hasOneList) };
}

function useHits(model: PickerModel, search: Search, robotDisable?: boolean) {
  const lines = useMemo(() => linesOf(search), [search]);
  // Worked out in each render and not kept with the lines, because what can be picked depends on
  // the model, which changes while the search stays the same. Lines without an item are never
  // stops.
  const stops = lines.flatMap(({ item }, at) =>
    item && canPick(model, item, robotDisable) ? at : [],
  );
  const ids = lines.map(({ id }) => id);
  return { lines, cursor: useCursor(ids, stops, true) };
}

/** Chooses people, departments and groups: all of them by the keyboard, too. */
export function Picker(props: TreeProps) {
  const { tree, treeBefore, expandType, robotDisable, searchShow = true, isSelect = true } = props;
  const { title, zIndex, lang, watermark, bottomBtn = standardButtons() } = props;
  table.merge(lang);
  const model = useModel(props);
  const [search, setSearch] = useState(nothing);
  const { rows, cursor } = useTree(model, tree !== undefined);
  const hits = useHits(model, search, robotDisable);
  // Both text and hits are needed. With text but no hits the tree keeps the cursor, and Enter
  // works on its row.
  const isSearching = search.value !== '' && search.list.length > 0;
  const current = isSearching ? hits.cursor : cursor;

  const box = useRef<HTMLDivElement>(null);
  useFocusInside(box, true, 'input');
  const close = useStable(() => props.onClose?.());
  useEffect(() => holdEsc(close, 'Tree'), [close]);
  // If the focused button disappears or is disabled, the focus is lost. The picker takes it, so
  // that it still gets the keys.
  useEffect(() => {
    if (document.activeElement === document.body) box.current?.focus({ preventScroll: true });
  });
  const id = useId();
  const idOf = (index: number) => `${id}${isSearching ? 'hit' : 'row'}${index}`;

  // Enter falls on a hit or on a tree row, never on both. While hits are shown but none is
  // reached, nothing happens, so the tree behind them isn't changed unseen.
  const pressCurrent = () => {
    const hit = hits.lines[hits.cursor.reached]?.item;
    const row = rows[cursor.reached];
    // The shown hits belong to an older text: Enter must not choose one of them.
    if (search.value !== search.asked || search.loading) return;
    if (isSearching && hit) {
      model.onCheck(hit);
      selectWords();
    } else if (row && !isSearching) press(model, row, expandType);
  };
  /** While the search field is empty, Space and the left and right arrows work on the tree. */
  const pressInTree = ({ key }: KeyboardEvent): boolean => {
    const row = rows[cursor.reached];
    // With text in the field, Space and the arrows belong to editing it.
    if (!row || search.value) return false;
    const { isExpand, expand } = row.place.state;
    // `onExpand` toggles, so the arrow has to fit the state: right only opens and left only
    // closes. Space counts as handled even on a row that can't be ticked, or it would be typed
    // into the field and start a search.
    if (key === ' ' && canTick(row)) model.onCheck(row.item);
    else if (isExpand && key === (expand ? 'ArrowLeft' : 'ArrowRight')) model.onExpand(row.item);
    else return key === ' ';
    return true;
  };
  const onKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    // Comes before the early returns, so that Tab is also handled when a button has the focus.
    keepTabInside(event);
    const isButton = event.target instanceof Element && event.target.closest('button');
    // Pages without an Esc stack don't close the picker, so it closes itself.
    const isLeaving = event.key === 'Escape' && !event.nativeEvent.isComposing;
    // While a word is being composed, Esc belongs to the input method and must not close the
    // picker.
    if (isLeaving && !page._zxEscEvent) return close();
    // A focused button answers Enter and Space itself. Without this return, Enter on the cancel
    // button would also tick the current row.
    if (isButton || event.nativeEvent.isComposing) return;
    // Keys that write a character have a name of length 1, while names such as "ArrowDown" are
    // longer. Moving the focus during keydown is early enough for the letter to land in the field.
    // Shortcuts with Ctrl or Meta leave the focus where it is, so copying still works on the
    // selected text.
    if (event.key.length === 1 && !event.ctrlKey && !event.metaKey && event.key !== ' ') {
      // Letters go into the search field, wherever the focus is.
      box.current?.querySelector('input')?.focus();
    }
    // The order matters: the cursor gets the key first, and the tree sees only what the cursor
    // left. Enter skips both and is handled below.
    const isTaken = event.key === 'Enter' || current.move(event) || pressInTree(event);
    if (event.key === 'Enter') pressCurrent();
    // Keys that nobody took keep their normal effect, such as moving the caret in the search
    // field.
    if (isTaken) event.preventDefault();
  };

  // An empty `tree` counts as loading just like a missing one. If only `treeBefore` has entries,
  // the body is shown already, with a small loading mark below the rows until `tree` is given.
  const isLoading = !tree?.length && !treeBefore?.length;
  // The choice isn't complete until the people of ticked departments have arrived. The button is
  // copied because the original may belong to the caller.
  const buttons = bottomBtn.map((button) =>
    model.flattening > 0 && button.type === 'primary' ? { ...button, loading: true } : button,
  );
  const { onSearchChange, onClose, onClickBtn, onMouseDown, searchPlaceholder } = props;
  const { defAvatar, hideCompanyNumbers, hideDepartmentNumbers } = props;
  const looks = { expandType, defAvatar, hideCompanyNumbers, hideDepartmentNumbers };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps its events from the page below
    <div
      className={classNames('tree-fixed', props.className)}
      style={{ zIndex }}
      onMouseDown={onMouseDown}
      onScroll={(event) => event.stopPropagation()}
    >
      <div
        ref={box}
        role="dialog"
        aria-modal
        aria-labelledby={`${id}title`}
        tabIndex={-1}
        className={classNames(prefixTree, 'tree-main', !isSelect && 'tree-narrow')}
        onKeyDown={onKeyDown}
      >
        <div className="tree-header">
          <span className="header-left">
            <i className="icon-chevron-thin-left" />
          </span>
          <h3 id={`${id}title`} className="one-line">
            {title}
          </h3>
          <span className="header-right">
            <button type="button" className="tree-tool" title={word('close')} onClick={onClose}>
              <Icon type="close" />
            </button>
          </span>
        </div>
        <Loading visible={isLoading} tip={word('loadingText')} className="tree-box">
          {!isLoading && (
            <>
              <div className="tree-box-left">
                {searchShow && (
                  <div className="tree-box-left-top">
                    <SearchBox
                      model={model}
                      search={search}
                      setSearch={setSearch}
                      placeholder={searchPlaceholder ?? word('searchPlaceholder')}
                      activeId={current.reached >= 0 ? idOf(current.reached) : undefined}
                      onChange={(event, show) => {
                        const { target } = event;
                        const text = target instanceof HTMLInputElement ? target.value : '';
                        // A screen with its own search receives `show` and calls it itself;
                        // nothing here does so in that case. Otherwise the text is passed on at
                        // once.
                        if (onSearchChange) onSearchChange(text, show, event);
                        else show(text);
                      }}
                    />
                  </div>
                )}
                <div className="tree-box-left-body">
                  <TreeList
                    {...looks}
                    model={model}
                    rows={rows}
                    idOf={idOf}
                    reached={cursor.reached}
                    onReach={cursor.put}
                  />
                  {!tree && (
                    <div className="tree-more">
                      <Loading size="small" />
                    </div>
                  )}
                  {isSearching && (
                    <SearchList
                      defAvatar={defAvatar}
                      robotDisable={robotDisable}
                      model={model}
                      search={search}
                      idOf={idOf}
                      lines={hits.lines}
                      reached={hits.cursor.reached}
                      onReach={hits.cursor.put}
                    />
                  )}
                </div>
              </div>
              {isSelect && <SelectedList model={model} defAvatar={defAvatar} />}
            </>
          )}
        </Loading>
        <BottomBox
          bottomBtn={buttons}
          onClick={(button) => onClickBtn?.(button, model.selectedData.list)}
        />
        {watermark && <Watermark key={String(watermark)} text={watermark} />}
      </div>
    </div>
  );
}
