import './tree.css';
import { Loading } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import { Windowed } from 'component-kit/windowed';
import { observer } from 'mobx-react';
import {
  type ComponentType,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useReducer,
  useRef,
} from 'react';
import { choosePlace } from '../../shared/answers/here';
import { getText } from '../../shared/lang';
import { bracketed } from '../../shared/lang/punctuation';
import { getAliasById } from '../../shared/records';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { useSeenLine } from '../line';
import { useTreeKeys } from './keys';
import { heightOf, isBranch, rowsOf, type TreeBranch, type TreeItem, type TreeRow } from './rows';
import { useOpened } from './use-opened';

export type { TreeBranch, TreeItem } from './rows';

interface NameProps {
  id: string;
  name: string;
  /** A tag. It is left out where the user has an alias for the person. */
  children?: ReactNode;
}

/** The name of something, or the user's remark in its place. */
export const NameOf = observer(function NameOf({ id, name, children }: NameProps) {
  const alias = getAliasById(id);
  return (
    <>
      <span className="one-line" title={name}>
        {alias || name}
      </span>
      {!alias && children}
    </>
  );
});

const Branch = observer(function Branch({ item, row }: { item: TreeBranch; row: TreeRow }) {
  return (
    <>
      {row.opened === 'waits' && item.below().length === 0 ? (
        <span className="tree-loading">
          <Loading size="small" />
        </span>
      ) : (
        <SvgIcon type="icontongxunludakai" />
      )}
      <NameOf id={item.id} name={item.name} />
      {item.count !== undefined && <small>{bracketed(item.count)}</small>}
    </>
  );
});

/** Shown below a branch that is empty, or couldn't be loaded. */
const Note = ({ note }: Pick<TreeRow, 'note'>) =>
  note === 'failed' ? (
    <>
      {getText('contactsLeft.failed', '加载失败')}
      <span className="panel-link-default">{getText('button.retry', '重试')}</span>
    </>
  ) : (
    getText('contactsLeft.none', '暂无内容')
  );

const FIRST_PX = 12;
const LEVEL_PX = 16;
/** So much room an icon takes before the words of a branch. */
const ICON_PX = 20;
const indentOf = ({ depth, note }: TreeRow): number =>
  FIRST_PX + depth * LEVEL_PX + (note ? ICON_PX : 0);

function Content({ row, Leaf }: { row: TreeRow } & Pick<ContactsTreeProps, 'Leaf'>) {
  const { item, note } = row;
  if (note) return <Note note={note} />;
  return isBranch(item) ? <Branch item={item} row={row} /> : <Leaf id={item.id} />;
}

export interface ContactsTreeProps {
  label: string;
  items: readonly TreeItem[];
  /** Draws a person or a group. */
  Leaf: ComponentType<{ id: string }>;
  /** Called when a person or a group is chosen. */
  onSelect(id: string): void;
  /** The id that is marked. */
  targetId?: string;
  /** One of the first level closes the others. */
  alone?: boolean;
  /** Whether the list can be seen that it belongs to. */
  isOpen: boolean;
}

/** A tree of any size, of which the rows in view are drawn. */
export const ContactsTree = observer(function ContactsTree(props: ContactsTreeProps) {
  const { label, items, Leaf, onSelect, targetId, alone, isOpen } = props;
  const { opened, open, toggle, reload } = useOpened(alone);
  const rows = rowsOf(items, opened);

  const line = useSeenLine(isOpen);
  const reloadOpened = useStable(() => reload(rows));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another line makes them old
  useEffect(reloadOpened, [line, reloadOpened]);

  const press = (row: TreeRow): void => {
    if (row.note === 'failed') open({ ...row, place: row.place.slice(0, -1) });
    if (row.note) return;
    choosePlace();
    if (isBranch(row.item)) toggle(row);
    else onSelect(row.item.id);
  };
  const { reached, reach, isByKey, onKeyDown } = useTreeKeys(rows, { press, toggle });

  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const area = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const size = new ResizeObserver(redraw);
    if (area.current) size.observe(area.current);
    return () => size.disconnect();
  }, []);

  const id = useId();
  const idOf = (index: number) => `${id}${index}`;
  return (
    <div
      className={classNames('contacts-tree', isByKey && 'by-key')}
      role="tree"
      aria-label={label}
      aria-activedescendant={idOf(reached)}
      tabIndex={0}
      onKeyDown={onKeyDown}
    >
      <Windowed
        ref={area}
        rows={rows}
        heightOf={heightOf}
        reached={reached}
        draw={(row, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the keys move through the tree as a whole
          <div
            key={row.place}
            id={idOf(index)}
            role="treeitem"
            tabIndex={-1}
            aria-level={row.depth}
            aria-expanded={isBranch(row.item) && !row.note ? Boolean(row.opened) : undefined}
            aria-selected={!row.note && row.item.id === targetId}
            className={classNames(
              'tree-node-title',
              row.opened && 'open',
              !isBranch(row.item) && 'leaf',
              row.note && 'note',
              !row.note && row.item.id === targetId && 'active',
              index === reached && 'reached',
            )}
            style={{ height: heightOf(row), paddingLeft: indentOf(row) }}
            onMouseDown={() => reach(row.place)}
            onClick={() => press(row)}
          >
            <Content row={row} Leaf={Leaf} />
          </div>
        )}
      />
    </div>
  );
});
