/*
 * Draws the search field above the tree and the list of hits over it. What is typed goes into the
 * `Search` state at once; after a pause the field asks through `onChange`, and answers come back
 * through `show` into the same state. `linesOf` flattens the groups found into lines with ids of
 * their own, which `SearchList` draws and through which the cursor moves. A press on a hit first
 * marks its line as reached, then hands the person to the model.
 */
import { memo, type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { prefixIcon, prefixLoading, prefixTree } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { emptyField, selectWords } from '../../util/kept-focus';
import { useStable } from '../../util/use-stable';
import { useTyped } from '../../util/use-typed';
import { Avatar } from './avatar';
import { Tick } from './circle';
import { answered, nothing, type Search } from './hits';
import type { PickerModel } from './model';
import { Note, shownName } from './name';
import { word } from './texts';
import type { PickerItem, ShowHits, TreeProps } from './types';
import { Windowed } from './windowed';

const PAUSE_MS = 500;
const TITLE_PX = 26;
const HIT_PX = 52;

/** A line of what was found: the title of a group, or somebody in it. */
type Line = { id: string } & (
  | { title: string; item?: undefined }
  | { item: PickerItem; title?: undefined }
);

const heightOf = ({ item }: Line): number => (item ? HIT_PX : TITLE_PX);

/**
 * Groups A with keys 1, 1, 2 and B with key 1 give the ids `title A`, `0 1`, `1 1`, `0 2`, `title
 * B` and `2 1`. The counter runs on across the groups, so an id depends on the order; lines added
 * at the end leave the earlier ids as they were.
 */
export function linesOf({ list }: Search): Line[] {
  // Somebody who works in several places has a line for each, so his key alone is no id.
  const times = new Map<string, number>();
  const lineOf = (item: PickerItem): Line => {
    const time = times.get(item.key) ?? 0;
    times.set(item.key, time + 1);
    return { id: `${time} ${item.key}`, item };
  };
  return list.flatMap(({ title, children = [] }) => {
    // Hits without a key are dropped, and a group that has nobody left loses its title too.
    const lines = children.filter(({ key }) => key).map(lineOf);
    return title && lines.length > 0 ? [{ id: `title ${title}`, title }, ...lines] : lines;
  });
}

/** Fields that the picker already knows win over those of the search. */
function merged(model: PickerModel, item: PickerItem): PickerItem {
  const known = model.list.get(item.key)?.self;
  // Undefined fields have to go before the spread, or they would wipe what the search told: a
  // known node whose `dept` is undefined leaves the hit its own.
  const told = Object.entries(known ?? {}).filter(([, value]) => value !== undefined);
  return { ...item, ...Object.fromEntries(told) };
}

type Looks = Pick<TreeProps, 'defAvatar' | 'robotDisable'>;

export const canPick = (model: PickerModel, item: PickerItem, robotDisable?: boolean): boolean =>
  model.isCheckedUp(item.key) && !(robotDisable && item.isRobot);

function HitNote({ item }: { item: PickerItem }) {
  if (item.isRobot) {
    return (
      <span className="im-tag" data-tips={word('robot')}>
        {word('robot')}
      </span>
    );
  }
  return <Note itemType="user" small={item.isOutter ? word('contact') : item.small} />;
}

interface HitProps extends Looks {
  model: PickerModel;
  item: PickerItem;
  /**
   * The id of the DOM element, made from the index. `line` is the id of the entry in `lines`, and
   * that is what `onReach` gets.
   */
  id: string;
  line: string;
  onReach: (id: string) => void;
  isReached: boolean;
  isChosen: boolean;
  canPick: boolean;
}

/**
 * `memo` compares the props one by one and doesn't look inside the model. What can change there,
 * such as `isChosen` and `canPick`, therefore comes in as plain values.
 */
const Hit = memo(function Hit(props: HitProps) {
  const { model, id, line, isReached, isChosen, canPick, onReach, defAvatar } = props;
  const item = merged(model, props.item);
  const name = shownName(item);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys move a cursor through the list
    <div
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isChosen}
      aria-disabled={!canPick}
      className={classNames(
        'type-large',
        canPick ? 'type-normal' : 'type-immutable',
        isReached && 'seled-js',
      )}
      title={item.email || item.name}
      onMouseDown={() => onReach(line)}
      onClick={() => {
        // `aria-disabled` only describes the hit and doesn't stop a click, so a hit that can't be
        // picked is turned away here. The mouse press before it has still moved the cursor.
        if (!canPick) return;
        model.onCheck(item);
        selectWords();
      }}
    >
      <Avatar item={item} defAvatar={defAvatar} />
      <span className="list-content">
        <span className="list-content-name" data-type={item.type}>
          <span className="one-line">{name}</span>
          <HitNote item={item} />
        </span>
        {item.dept && <span className="dept-name one-line">{item.dept}</span>}
      </span>
      <Tick type={isChosen ? 1 : 9999} />
    </div>
  );
});

interface SearchListProps extends Looks {
  model: PickerModel;
  search: Search;
  lines: readonly Line[];
  reached: number;
  onReach: (id: string) => void;
  idOf: (index: number) => string;
}

/** What was found, over the tree. */
export function SearchList(props: SearchListProps) {
  const { model, search, lines, reached, onReach, idOf, defAvatar, robotDisable } = props;
  const { loading } = search;
  return (
    <div className={classNames(`${prefixTree}-search-list`, loading && 'loading')}>
      {lines.length > 0 && (
        <Windowed
          role="listbox"
          label={word('searchResult')}
          rows={lines}
          heightOf={heightOf}
          reached={reached}
          draw={({ id, title, item }, index) => {
            // Titles are rows too, so `index` and `reached` count them: they are positions in
            // `lines`, not numbers among the hits.
            if (!item) {
              return (
                <h4 key={id} className={`${prefixTree}-search-group--title`}>
                  {title}
                </h4>
              );
            }
            return (
              <Hit
                key={id}
                line={id}
                id={idOf(index)}
                item={item}
                isReached={index === reached}
                isChosen={model.isChosen(item.key) || model.isPresent(item.key)}
                canPick={canPick(model, item, robotDisable)}
                model={model}
                onReach={onReach}
                defAvatar={defAvatar}
              />
            );
          }}
        />
      )}
      {loading && <p className="tree-state">Loading...</p>}
      {!loading && lines.length === 0 && <p className="tree-state">{word('noMatch')}</p>}
    </div>
  );
}

interface SearchBoxProps {
  model: PickerModel;
  search: Search;
  /**
   * Takes a function of the state before, because timers and answers arrive later than the render
   * that made them and would otherwise write back old state.
   */
  setSearch: (change: (before: Search) => Search) => void;
  placeholder: string;
  onChange: (event: SyntheticEvent, show: ShowHits) => void;
  activeId?: string;
}

/** The field above the tree. It asks once nobody has typed for a moment. */
export function SearchBox(props: SearchBoxProps) {
  const { model, search, setSearch, placeholder, activeId } = props;
  const onChange = useStable(props.onChange);
  // At most one question waits here: each change of the text and the clear button drop the one
  // before.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [hasFocus, setFocus] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  // While the picker was loading, it had the keys itself.
  useEffect(() => {
    // The focus moves only if it is on the surrounding dialog itself. If the user has gone to a
    // button inside it meanwhile, the two differ and the focus stays there.
    if (field.current?.closest('[role=dialog]') === document.activeElement) field.current?.focus();
  }, []);
  // Without this, a picker that is closed during the pause would still send its question.
  useEffect(() => () => clearTimeout(timer.current), []);

  const show: ShowHits = (answer) => setSearch((before) => answered(before, answer, model.list));
  const { value, loading } = search;
  // Typing "a", "ab" and "abc" with less than 500 ms between them starts three timers, and only
  // the last one lives to ask, for "abc". Emptying the field by hand asks after the pause as well,
  // but without the loading sign.
  const typed = useTyped(value, (value, event) => {
    // React takes `currentTarget` off the event once the handler is done, so the timer needs its
    // own hold on the field.
    const field = event.currentTarget;
    // An empty field shows the tree, and what was found before doesn't come back with the next letter.
    setSearch((before) => (value ? { ...before, value } : nothing));
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      // Data sources read the page to load from this attribute of the field.
      field.setAttribute('from', '0');
      // The new question is in the state and on the screen before `onChange` runs, so a source
      // that calls `show` at once finds `asked` already set. The list holds one group without
      // title or people, which makes no lines, so old hits vanish while the new ones load.
      flushSync(() =>
        setSearch((before) => ({
          ...nothing,
          value: before.value,
          asked: value,
          list: [{}],
          loading: value !== '',
        })),
      );
      onChange(event, show);
    }, PAUSE_MS);
  });
  // Asks at once instead of after the pause. The waiting timer goes first, or the old text would
  // still be asked for after the field was emptied.
  const clear = (event: SyntheticEvent) => {
    clearTimeout(timer.current);
    setSearch(() => nothing);
    onChange(event, show);
  };
  return (
    <label className={classNames(`${prefixTree}-search`, (hasFocus || value) && 'focus')}>
      <i
        aria-hidden
        className={classNames(
          `${prefixTree}-search--search`,
          prefixIcon,
          ...(loading
            ? [`${prefixIcon}-loading`, `${prefixLoading}--spin`]
            : [`${prefixIcon}-search`]),
        )}
      />
      <input
        ref={field}
        {...typed}
        placeholder={placeholder}
        aria-label={placeholder}
        aria-activedescendant={activeId}
        autoComplete="off"
        onFocus={() => setFocus(true)}
        onBlur={() => setFocus(false)}
      />
      {value && (
        <button
          type="button"
          className={`${prefixTree}-search--close tree-tool`}
          title={word('clearSearch')}
          onClick={(event) => emptyField(event, () => clear(event))}
        >
          <i aria-hidden className={`${prefixIcon} ${prefixIcon}-close`} />
        </button>
      )}
    </label>
  );
}
