import { Dropdown, type DropdownHandle } from 'component-kit';
import { debounce } from 'lodash-es';
import { observer } from 'mobx-react';
import { type MouseEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { packConfig } from '../../shared/app-config';
import { AppIcon } from '../../shared/app-icon';
import { getText } from '../../shared/lang';
import { RightMenus } from '../../shared/right-menus';
import { SvgIcon } from '../../shared/svg-icon';
import { UserAvatar } from '../../shared/user-avatar';
import { isBuilt } from '../parts';
import { MainMenu } from '../settings/main-menu';
import { store } from '../store';
import type { NavItem } from '../store/main-info';
import { Mark } from './mark';
import { badgeOf, layoutNavs, type NavEntry, roomFor } from './nav-entries';
import { useBlinkingTitle } from './use-blinking-title';

const MEASURE_DELAY = 150;
const GAP = 4;
const FIRST_ROOM = 4;
const MENU_LAYER = 8802;

type DropdownDom = DropdownHandle['dom'];

/** The client's own items have their names in both languages; apps bring theirs. */
const titleOf = ({ key, title }: NavItem): string => getText(`nav.items.${key}`, title);

const foldText = (isUnfolded: boolean): string =>
  isUnfolded ? getText('nav.fold', '收起主导航区') : getText('nav.unfold', '展开主导航区');

/** Follows how many items the window's height allows. */
function useRoom() {
  const [room, setRoom] = useState(FIRST_ROOM);
  const area = useRef<HTMLDivElement>(null);
  const measure = useMemo(
    () =>
      debounce(() => {
        const box = area.current;
        if (!box) return;
        const { mainNavs, centerNavs, navsUnfolded, showNavName } = store.state.mainInfo;
        const first = box.querySelector<HTMLElement>('.panel-frame-head-menu > .nav-item');
        const bottom = box.querySelector<HTMLElement>('.panel-frame-bom');
        const expected = navsUnfolded ? 32 : showNavName ? 46 : 36;
        setRoom(
          roomFor({
            items: mainNavs.length + centerNavs.length,
            itemHeight: (first?.offsetHeight || expected) + GAP,
            free: box.clientHeight - (bottom?.offsetHeight ?? 0),
          }),
        );
      }, MEASURE_DELAY),
    [],
  );
  useEffect(() => {
    void store.action.mainInfo._navInitPromise.then(measure);
    window.addEventListener('resize', measure);
    return () => {
      window.removeEventListener('resize', measure);
      measure.cancel();
    };
  }, [measure]);
  return { room, area, measure };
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

interface DropPlace {
  target?: string;
  intoOther: boolean;
}

const Item = observer(function Item(props: {
  entry: NavEntry;
  intoOther?: boolean;
  dropdown?: DropdownDom;
}) {
  const { entry, intoOther = false, dropdown } = props;
  const { item, active, mark, needsBadge, showsNumber, onDoubleClick } = entry;
  return (
    <button
      type="button"
      data-appid={item.key}
      title={titleOf(item)}
      className={`nav-item${active ? ' active' : ''}`}
      aria-current={active ? 'page' : undefined}
      onClick={item.onClick}
      onDoubleClick={onDoubleClick}
      {...store.action.mainInfo.getDragNavAttrs(item.key, dropdown)}
    >
      <AppIcon iconType={item.iconType} logo_url={item.logo_url} />
      <span className="tit one-line">{titleOf(item)}</span>
      <Mark num={needsBadge ? mark : 0} showNum={showsNumber} />
      {store.state.mainInfo.dragNavKey && <DropZones target={item.key} intoOther={intoOther} />}
    </button>
  );
});

const More = observer(function More({
  resident,
  others,
}: {
  resident: NavEntry[];
  others: NavEntry[];
}) {
  const dropdown = useRef<DropdownHandle>(null);
  const entries = [...resident, ...others];
  const group = (title: string, list: NavEntry[], intoOther: boolean): ReactNode =>
    list.length > 0 && (
      <div className="more-nav-list" data-tit={title}>
        {list.map((entry) => (
          <Item
            key={entry.item.key}
            entry={entry}
            intoOther={intoOther}
            dropdown={dropdown.current?.dom}
          />
        ))}
      </div>
    );
  return (
    <Dropdown
      ref={dropdown}
      trigger="click"
      placement="topRightEdge"
      className="im-main-menu-wrap more-nav-popup"
      overlayProps={{
        className: 'im-main-menu pfb-sub-menu',
        animProps: { animConfig: { opacity: [1, 0] }, duration: 150 },
      }}
      overlay={
        <>
          {group(getText('nav.resident', '常驻应用'), resident, false)}
          {group(getText('nav.others', '其他应用'), others, true)}
        </>
      }
    >
      <button
        type="button"
        title={getText('nav.moreTip', '更多功能')}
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

function openMenu(event: MouseEvent<HTMLElement>, measure: () => void): void {
  const target = event.target as HTMLElement;
  const inMore = Boolean(target.closest('.more-nav-popup, .pfb-sub-menu'));
  const isArea = target === event.currentTarget;
  if (!isArea && !inMore && !target.closest('.panel-frame-head-menu')) return;
  event.preventDefault();
  event.stopPropagation();

  const { action, state } = store;
  const { navsUnfolded, showNavName, navConfs } = state.mainInfo;
  const then = (change: () => void) => () => {
    change();
    measure();
  };
  const list = [];
  const key = target.closest<HTMLElement>('.nav-item')?.dataset.appid;
  if (key) {
    const isHidden = Boolean(navConfs.hideConf[key]);
    list.push([
      {
        title: isHidden ? getText('nav.keep', '设为常驻') : getText('nav.dontKeep', '取消常驻'),
        onClick: then(() => action.mainInfo.setNavHide(key, !isHidden)),
      },
    ]);
  }
  if (!inMore) {
    const names = {
      title: showNavName
        ? getText('nav.hideNames', '隐藏应用名称')
        : getText('nav.showNames', '显示应用名称'),
      onClick: then(action.mainInfo.setShowNavsTitle),
    };
    const fold = {
      title: foldText(navsUnfolded),
      onClick: then(action.mainInfo.setNavsUnfolded),
    };
    list.push(navsUnfolded ? [fold] : [names, fold]);
  }
  if (list.length === 0) return;
  RightMenus.show({ left: event.clientX, top: event.clientY, list, zIndex: MENU_LAYER });
}

/** The left column: who is logged in, where one can go, and what waits there. */
export const NavSidebar = observer(function NavSidebar() {
  const { room, area, measure } = useRoom();
  const { mainInfo, loginInfo, userInfo } = store.state;
  const { head, resident, others } = layoutNavs(mainInfo, room);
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
        />
        {isBuilt.workState && (
          <div className="my-work-info one-line" title={getText('nav.workState', '设置工作状态')}>
            {userInfo.workInfo.get(uid)?.ws}
          </div>
        )}
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a menu of the right button only, whose entries all stand elsewhere too */}
      <div className="main-menu-box" ref={area} onContextMenu={(event) => openMenu(event, measure)}>
        <div className={`panel-frame-head-menu${isNameless ? ' hide-nav-tit' : ''}`}>
          {head.map((entry) => (
            <Item key={entry.item.key} entry={entry} />
          ))}
          {resident.length + others.length > 0 && <More resident={resident} others={others} />}
        </div>
        <div className={`panel-frame-bom${isNameless ? ' hide-nav-tit' : ''}`}>
          {mainInfo.bottomNavs.map((item) => (
            <Item
              key={item.key}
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
        </div>
      </div>
      <button
        type="button"
        className="btn-navs-unfolded"
        title={foldText(mainInfo.navsUnfolded)}
        aria-expanded={mainInfo.navsUnfolded}
        onClick={() => {
          store.action.mainInfo.setNavsUnfolded();
          measure();
        }}
      >
        <SvgIcon type="icontongxunludakai" />
      </button>
    </nav>
  );
});
