import { Dropdown, type DropdownHandle, Menu } from 'component-kit';
import { debounce } from 'lodash-es';
import { observer } from 'mobx-react';
import {
  type MouseEvent,
  type ReactNode,
  type Ref,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { packConfig } from '../../shared/app-config';
import { AppIcon } from '../../shared/app-icon';
import { main } from '../../shared/event-names';
import { choosePlace } from '../../shared/here';
import { getText } from '../../shared/lang';
import { RightMenus } from '../../shared/right-menus';
import { SvgIcon } from '../../shared/svg-icon';
import { UserAvatar } from '../../shared/user-avatar';
import { event as bus } from '../event/bus';
import { MainMenu } from '../settings/main-menu';
import { store } from '../store';
import type { NavItem } from '../store/main-info';
import { setWorkState } from '../work-state';
import { ZoomAccountModal } from '../zoom-account';
import { Mark } from './mark';
import { badgeOf, layoutNavs, type NavEntry, type NavLayout, roomFor } from './nav-entries';
import { useBlinkingTitle } from './use-blinking-title';

const MEASURE_DELAY = 150;
const GAP = 4;
const FIRST_ROOM = 4;
const MENU_LAYER = 8802;

/** The client's own items have their names in both languages; apps bring theirs. */
const titleOf = ({ key, title }: NavItem): string => getText(`nav.items.${key}`, title);

const foldText = (isUnfolded: boolean): string =>
  isUnfolded ? getText('nav.fold', '收起主导航区') : getText('nav.unfold', '展开主导航区');

/** Follows how many items the window's height allows. */
function useRoom() {
  const { mainNavs, centerNavs, navsUnfolded, showNavName } = store.state.mainInfo;
  const [sizes, setSizes] = useState<{ itemHeight: number; free: number }>();
  const area = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const measure = () => {
      const box = area.current;
      if (!box) return;
      const first = box.querySelector<HTMLElement>('.panel-frame-head-menu > .nav-item');
      const bottom = box.querySelector<HTMLElement>('.panel-frame-bom');
      const expected = navsUnfolded ? 32 : showNavName ? 46 : 36;
      setSizes({
        itemHeight: (first?.offsetHeight || expected) + GAP,
        free: box.clientHeight - (bottom?.offsetHeight ?? 0),
      });
    };
    const onResize = debounce(measure, MEASURE_DELAY);
    measure();
    window.addEventListener('resize', onResize);
    return () => {
      window.removeEventListener('resize', onResize);
      onResize.cancel();
    };
  }, [navsUnfolded, showNavName]);
  const items = mainNavs.length + centerNavs.length;
  return { area, room: sizes ? roomFor({ ...sizes, items }) : FIRST_ROOM };
}

/** The list of what doesn't stand on the column; it opens while an item is dragged. */
interface MoreList {
  onSetOverlay(shown: boolean): void;
}

interface DropPlace {
  target?: string;
  intoOther: boolean;
}

function DropZones({ target, intoOther, leftOnly }: DropPlace & { leftOnly?: boolean }) {
  const zone = (side: 'left' | 'right') => (
    // biome-ignore lint/a11y/noStaticElementInteractions: only what is dragged meets it
    <i
      className={`nav-drop-${side}`}
      onDragEnter={(event) => event.currentTarget.classList.add('drop-enter')}
      onDragLeave={(event) => event.currentTarget.classList.remove('drop-enter')}
      onDrop={(event) => {
        event.currentTarget.classList.remove('drop-enter');
        const { dragNavKey } = store.state.mainInfo;
        if (!dragNavKey) return;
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

const Item = observer(function Item({ entry, moreList, place }: ItemProps) {
  const { item, active, mark, needsBadge, showsNumber, onDoubleClick } = entry;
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

interface MoreProps {
  layout: NavLayout;
  moreList: MoreList;
  ref: Ref<DropdownHandle>;
}

const More = observer(function More({ layout, moreList, ref }: MoreProps) {
  const entries = [...layout.resident, ...layout.others];
  const group = (title: string, place: 'resident' | 'others'): ReactNode =>
    layout[place].length > 0 && (
      // biome-ignore lint/a11y/useSemanticElements: a field set is for forms
      <div role="group" className="more-nav-list" data-tit={title} aria-label={title}>
        {layout[place].map((entry) => (
          <Item key={entry.item.key} entry={entry} moreList={moreList} place={place} />
        ))}
      </div>
    );
  return (
    <Dropdown
      ref={ref}
      trigger="click"
      placement="topRightEdge"
      className="im-main-menu-wrap more-nav-popup"
      overlayProps={{
        className: 'im-main-menu pfb-sub-menu',
        animProps: { animConfig: { opacity: [1, 0] }, duration: 150 },
      }}
      overlay={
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
    </Dropdown>
  );
});

function openMenu(event: MouseEvent<HTMLElement>): void {
  const target = event.target as HTMLElement;
  const inMore = Boolean(target.closest('.pfb-sub-menu'));
  const isArea = target === event.currentTarget;
  if (!isArea && !inMore && !target.closest('.panel-frame-head-menu')) return;
  event.preventDefault();
  event.stopPropagation();

  const { action, state } = store;
  const { navsUnfolded, showNavName, navConfs } = state.mainInfo;
  const list = [];
  const key = target.closest<HTMLElement>('.nav-item')?.dataset.appid;
  if (key) {
    const isHidden = Boolean(navConfs.hideConf[key]);
    list.push([
      {
        title: isHidden ? getText('nav.keep', '设为常驻') : getText('nav.dontKeep', '取消常驻'),
        onClick: () => action.mainInfo.setNavHide(key, !isHidden),
      },
    ]);
  }
  if (!inMore) {
    const names = {
      title: showNavName
        ? getText('nav.hideNames', '隐藏应用名称')
        : getText('nav.showNames', '显示应用名称'),
      onClick: action.mainInfo.setShowNavsTitle,
    };
    const fold = { title: foldText(navsUnfolded), onClick: action.mainInfo.setNavsUnfolded };
    list.push(navsUnfolded ? [fold] : [names, fold]);
  }
  if (list.length === 0) return;
  RightMenus.show({ left: event.clientX, top: event.clientY, list, zIndex: MENU_LAYER });
}

function openOwnCard(uid: string): void {
  if (uid) bus.emit(main.personalInfo, { uid });
}

/** The left column: who is logged in, where one can go, and what waits there. */
export const NavSidebar = observer(function NavSidebar() {
  const { room, area } = useRoom();
  const { mainInfo, loginInfo, userInfo } = store.state;
  const layout = layoutNavs(mainInfo, room);
  const more = useRef<DropdownHandle>(null);
  const [moreList] = useState<MoreList>(() => ({
    onSetOverlay: (shown) => more.current?.dom?.onSetOverlay(shown),
  }));
  const uid = String(loginInfo.loginInfo.get('uid') ?? '');
  const text = (field: string) => String(loginInfo.loginInfo.get(field) ?? '');
  useBlinkingTitle(packConfig.isDesktop ? 0 : store.action.mainInfo.getNavsTotalMarkNum(true));

  const isNameless = !mainInfo.navsUnfolded && !mainInfo.showNavName;
  const isHidden = location.href.includes('hide_left_navs=1');
  return (
    <nav className={`panel-frame-nav${isHidden ? ' hide' : ''}`}>
      <div className="panel-frame-top">
        <UserAvatar
          avatar={text('avatarId')}
          url={text('avatarUrl')}
          name={text('name')}
          uid={uid}
          onClick={openOwnCard}
        />
        <button
          type="button"
          className="my-work-info one-line"
          title={getText('nav.workState', '设置工作状态')}
          data-none={getText('nav.noWorkState', '设置状态')}
          onClick={setWorkState}
        >
          {userInfo.workInfo.get(uid)?.ws}
        </button>
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a menu of the right button only, whose entries all stand elsewhere too */}
      <div className="main-menu-box" ref={area} onContextMenu={openMenu}>
        <div className={`panel-frame-head-menu${isNameless ? ' hide-nav-tit' : ''}`}>
          {layout.head.map((entry) => (
            <Item key={entry.item.key} entry={entry} moreList={moreList} place="column" />
          ))}
          {layout.resident.length + layout.others.length > 0 && (
            <More ref={more} layout={layout} moreList={moreList} />
          )}
        </div>
        <div className={`panel-frame-bom${isNameless ? ' hide-nav-tit' : ''}`}>
          {mainInfo.bottomNavs.map((item) => (
            <Item
              key={item.key}
              moreList={moreList}
              place="foot"
              entry={{
                item,
                active: mainInfo.currNav.key === item.key,
                mark: item.mark,
                needsBadge: true,
                showsNumber: !item.isRedDot,
              }}
            />
          ))}
          <MainMenu />
          {packConfig.isDesktop && <ZoomAccountModal />}
        </div>
      </div>
      <button
        type="button"
        className="btn-navs-unfolded"
        title={foldText(mainInfo.navsUnfolded)}
        aria-expanded={mainInfo.navsUnfolded}
        onClick={store.action.mainInfo.setNavsUnfolded}
      >
        <SvgIcon type="icontongxunludakai" />
      </button>
    </nav>
  );
});
