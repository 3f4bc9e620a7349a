/*
 * Draws the column's last button and the popup behind it, with the resident entries and the others
 * as two titled groups. The button takes its active look and its badge from both groups joined, so
 * the state of an entry out of sight still shows on the column. While an item is dragged, the
 * button takes drops as well.
 */
import { type DropdownHandle, Menu } from 'component-kit';
import { observer } from 'mobx-react';
import type { ReactNode, Ref } from 'react';
import { getText } from '../../shared/lang';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { store } from '../store';
import { ColumnMenu } from './column-menu';
import { Mark } from './mark';
import { badgeOf, type NavLayout } from './nav-entries';
import { DropZones, type MoreList, NavItem } from './nav-item';

interface MoreProps {
  layout: NavLayout;
  moreList: MoreList;
  ref: Ref<DropdownHandle>;
}

/** What the column has no room for, or the user rarely needs. */
export const NavMore = observer(function NavMore({ layout, moreList, ref }: MoreProps) {
  const entries = [...layout.resident, ...layout.others];
  // The place serves both as the key into the layout and as the place of each item. An empty group
  // gives false, which React draws as nothing, so its title goes too.
  const group = (title: string, place: 'resident' | 'others'): ReactNode =>
    layout[place].length > 0 && (
      // biome-ignore lint/a11y/useSemanticElements: a field set is for forms
      <div role="group" className="more-nav-list" data-tit={title} aria-label={title}>
        {layout[place].map((entry) => (
          <NavItem key={entry.item.key} entry={entry} moreList={moreList} place={place} />
        ))}
      </div>
    );
  // A drop on the button names no target: it reaches the store as (key, undefined, true, false).
  return (
    <ColumnMenu
      ref={ref}
      className="more-nav-popup"
      menuClassName="pfb-sub-menu"
      menu={
        <Menu>
          {group(getText('nav.resident', '常驻应用'), 'resident')}
          {group(getText('nav.others', '其他应用'), 'others')}
        </Menu>
      }
    >
      <button
        type="button"
        title={getText('nav.moreTip', '更多功能')}
        aria-haspopup="menu"
        className={`nav-item btn-more-menu${entries.some(({ active }) => active) ? ' active' : ''}`}
      >
        <SvgIcon type="icongengduo" />
        <span className="tit one-line">{getText('nav.more', '更多')}</span>
        <Mark {...badgeOf(entries)} />
        {store.state.mainInfo.dragNavKey && <DropZones intoOther={false} leftOnly />}
      </button>
    </ColumnMenu>
  );
});
