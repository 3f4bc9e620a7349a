/*
 * Draws the rows of the open tree in a window and turns presses into calls on the model.
 * `TreeList` hands each row to a memoised component, together with plain values that tell whether
 * it has to be drawn again. A press on the row goes through `press`, which opens or ticks, while
 * the caret and the tick have handlers of their own. The cursor belongs to the parent, which hears
 * of a mouse press through `onReach`.
 */
import { memo, type Ref } from 'react';
import { classNames } from '../../util/class-names';
import { Icon } from '../icon';
import { Loading } from '../loading';
import { Avatar } from './avatar';
import { Tick } from './circle';
import type { PickerModel } from './model';
import { Note, shownName } from './name';
import { canTick, heightOf, opensByPress, type Row } from './rows';
import type { TreeProps } from './types';
import { Windowed } from './windowed';

type Looks = Pick<
  TreeProps,
  'expandType' | 'hideCompanyNumbers' | 'hideDepartmentNumbers' | 'defAvatar'
>;

/**
 * A department with the icon `company` follows `hideCompanyNumbers`, one with any other icon
 * `hideDepartmentNumbers`. Items that aren't departments keep their note whatever the two say.
 */
const hidesNumber = ({ item }: Row, looks: Looks): boolean =>
  item.itemType === 'dept' &&
  Boolean(item.icon === 'company' ? looks.hideCompanyNumbers : looks.hideDepartmentNumbers);

/** What a press on a row does, by hand or by Enter. */
export function press(model: PickerModel, row: Row, expandType?: string): void {
  // Opening wins over ticking. With `expandType` "1", a press on a department that can expand
  // opens or closes it, and only its box ticks it; without that type, the same press ticks it if
  // its tick is shown. A row that can do neither ignores the press.
  if (opensByPress(row, expandType)) model.onExpand(row.item);
  else if (canTick(row)) model.onCheck(row.item);
}

interface RowProps extends Looks {
  model: PickerModel;
  row: Row;
  onReach: (id: string) => void;
  id: string;
  isReached: boolean;
  /** The node's counter, and how the place stands: the row is drawn anew when they differ. */
  uc: number;
  isOpen: boolean;
}

/**
 * `rowsOf` makes new row objects each time, so the comparison at the end looks at the item inside
 * and not at the row. A change that neither `uc` nor the other compared values show doesn't redraw
 * the row.
 */
const TreeListInner = memo(
  function TreeListInner(props: RowProps) {
    const { model, row, id, isReached, isOpen, onReach, ...looks } = props;
    // `node` holds what all places of an item share, such as its tick and whether it is loading.
    // `place` belongs to this one spot, so the same department can be open here and closed
    // elsewhere.
    const { item, node, place, depth } = row;
    const name = shownName(item);
    const { isExpand } = place.state;
    return (
      <div
        className={classNames(
          'tree-children-ul',
          `layer-${depth}`,
          node.isChangeChecked ? 'type-normal' : 'type-immutable',
        )}
      >
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keys move a cursor through the tree */}
        <div
          id={id}
          role="treeitem"
          tabIndex={-1}
          aria-level={depth + 1}
          aria-expanded={isExpand ? isOpen : undefined}
          aria-checked={
            node.isCheckedShow ? [false, true, 'mixed' as const][node.typeChecked] : undefined
          }
          aria-disabled={node.isCheckedShow && !node.isChangeChecked}
          aria-selected={isReached}
          className={classNames('tree-children-info', isReached && 'seled-js')}
          style={{ height: heightOf(row), paddingLeft: 24 + 22 * depth }}
          title={item.email}
          onClick={() => press(model, row, looks.expandType)}
          onMouseDown={() => onReach(row.id)}
        >
          <span className="tree-children-info-front">
            {node.loading ? (
              <span className="kv-tree--loading">
                <Loading size="small" />
              </span>
            ) : (
              isExpand && (
                <Icon
                  type="caret-down"
                  className={classNames('tree-icon-expand', !isOpen && 'close-type')}
                  onClick={(event) => {
                    // Otherwise the click would go on to the row, and where a press opens,
                    // `onExpand` would be called twice for one click.
                    event.stopPropagation();
                    model.onExpand(item);
                  }}
                />
              )
            )}
            <Avatar item={item} defAvatar={looks.defAvatar} />
            <span className="tree-children-info-name" data-type={item.itemType} title={name}>
              <span className="one-line">{name}</span>
              {!hidesNumber(row, looks) && <Note small={item.small} itemType={item.itemType} />}
            </span>
          </span>
          {node.isCheckedShow && (
            <Tick
              type={model.isPresent(item.key) ? 1 : node.typeChecked}
              onClick={(event) => {
                // The click ends here even if the tick can't change, so a press on a locked box
                // doesn't open the row instead.
                event.stopPropagation();
                if (canTick(row)) model.onCheck(item);
              }}
            />
          )}
        </div>
      </div>
    );
  },
  (before, after) =>
    before.row.item === after.row.item &&
    before.uc === after.uc &&
    before.isOpen === after.isOpen &&
    before.isReached === after.isReached &&
    before.model === after.model,
);

interface TreeListProps extends Looks {
  model: PickerModel;
  rows: readonly Row[];
  reached: number;
  onReach: (id: string) => void;
  idOf: (index: number) => string;
  ref?: Ref<HTMLDivElement>;
}

/**
 * Rows are keyed by the id of their place, as one item can stand at several places at once and its
 * own key would then come up twice.
 */
export const TreeList = ({ model, rows, reached, onReach, idOf, ref, ...looks }: TreeListProps) => (
  <Windowed
    ref={ref}
    className="tree-children-box"
    role="tree"
    rows={rows}
    heightOf={heightOf}
    reached={reached}
    draw={(row, index) => (
      <TreeListInner
        key={row.id}
        id={idOf(index)}
        uc={row.node.treeUc}
        isOpen={row.place.state.expand}
        isReached={index === reached}
        model={model}
        row={row}
        onReach={onReach}
        {...looks}
      />
    )}
  />
);
