/*
 * Draws one navigation entry as a button and, while some item is dragged, lays the zones over it
 * that take the drop. The item's key ties the parts together: it goes into data-appid, to the
 * store for the drag attributes, and to DropZones as the target. A drop reads the dragged key back
 * from the store and reports both keys to setNavConfByDrop.
 */
import { observer } from 'mobx-react';
import { choosePlace } from '../../shared/answers/here';
import { getText } from '../../shared/lang';
import { AppIcon } from '../../shared/widgets/app-icon';
import { store } from '../store';
import { Mark } from './mark';
import type { NavEntry } from './nav-entries';

/** The client's own items have their names in both languages; apps bring theirs. */
const titleOf = ({ key, title }: NavEntry['item']): string => getText(`nav.items.${key}`, title);

/** The list of what doesn't stand on the column; it opens while an item is dragged. */
export interface MoreList {
  onSetOverlay(shown: boolean): void;
}

interface DropPlace {
  /**
   * Key of the item under the zones; absent where the drop is meant for no particular item.
   */
  target?: string;
  intoOther: boolean;
}

export function DropZones({ target, intoOther, leftOnly }: DropPlace & { leftOnly?: boolean }) {
  const zone = (side: 'left' | 'right') => (
    // biome-ignore lint/a11y/noStaticElementInteractions: only what is dragged meets it
    <i
      className={`nav-drop-${side}`}
      onDragEnter={(event) => event.currentTarget.classList.add('drop-enter')}
      onDragLeave={(event) => event.currentTarget.classList.remove('drop-enter')}
      onDrop={(event) => {
        // A drop ends the drag without a dragleave on this element, so the highlight has to be
        // taken off here too.
        event.currentTarget.classList.remove('drop-enter');
        const { dragNavKey } = store.state.mainInfo;
        if (!dragNavKey) return;
        // Dropping item a on the right zone of item b in the others group gives ('a', 'b', false,
        // true); the left zone turns the third value to true.
        store.action.mainInfo.setNavConfByDrop(dragNavKey, target, side === 'left', intoOther);
      }}
    />
  );
  return (
    <span className="nav-drop-wrap">
      {zone('left')}
      {!leftOnly && zone('right')}
    </span>
  );
}

interface ItemProps {
  entry: NavEntry;
  moreList: MoreList;
  /** Where it stands; nothing can be dropped on the items at the foot. */
  place: 'column' | 'resident' | 'others' | 'foot';
}

export const NavItem = observer(function NavItem({ entry, moreList, place }: ItemProps) {
  const { item, active, mark, needsBadge, showsNumber, onDoubleClick } = entry;
  // Items in the popup stand inside a menu and need its role; on the column and at the foot they
  // stay plain buttons.
  const isInList = place === 'resident' || place === 'others';
  return (
    <button
      type="button"
      role={isInList ? 'menuitem' : undefined}
      data-appid={item.key}
      title={titleOf(item)}
      className={`nav-item${active ? ' active' : ''}`}
      aria-current={active ? 'page' : undefined}
      onClick={() => {
        choosePlace();
        item.onClick?.();
      }}
      onDoubleClick={onDoubleClick}
      {...store.action.mainInfo.getDragNavAttrs(item.key, moreList)}
    >
      <AppIcon iconType={item.iconType} logo_url={item.logo_url} />
      <span className="tit one-line">{titleOf(item)}</span>
      <Mark num={needsBadge ? mark : 0} showNum={showsNumber} />
      {store.state.mainInfo.dragNavKey && place !== 'foot' && (
        <DropZones target={item.key} intoOther={place === 'others'} />
      )}
    </button>
  );
});
