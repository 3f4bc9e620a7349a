/*
 * Puts the left column together from the store's state. useNavRoom measures the box and tells how
 * many items fit, and layoutNavs divides the items by that number: the head stands on the column,
 * the rest goes to NavMore. The items at the foot bypass this division and get their entries made
 * on the spot. One moreList object links every item with the popup's handle.
 */
import type { DropdownHandle } from 'component-kit';
import { observer } from 'mobx-react';
import { useRef, useState } from 'react';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { main } from '../../shared/page/event-names';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { event as bus } from '../event/bus';
import { MainMenu } from '../settings/main-menu';
import { store } from '../store';
import { setWorkState } from '../work-state';
import { ZoomAccountModal } from '../zoom-account';
import { layoutNavs } from './nav-entries';
import { type MoreList, NavItem } from './nav-item';
import { foldText, openNavMenu } from './nav-menu';
import { NavMore } from './nav-more';
import { useBlinkingTitle } from './use-blinking-title';
import { useNavRoom } from './use-nav-room';

/**
 * Without a uid, as when the login data has none, a click on the avatar does nothing.
 */
function openOwnCard(uid: string): void {
  if (uid) bus.emit(main.personalInfo, { uid });
}

/** The left column: who is logged in, where one can go, and what waits there. */
export const NavSidebar = observer(function NavSidebar() {
  // The ref must sit on the box that holds both the head menu and the foot, because the hook looks
  // for the two inside it.
  const { room, area } = useNavRoom();
  const { mainInfo, loginInfo, userInfo } = store.state;
  const layout = layoutNavs(mainInfo, room);
  const more = useRef<DropdownHandle>(null);
  // Made once by the state's initialiser, so the items get the same object at every drawing. The
  // ref is read at the time of the call: while NavMore isn't drawn, the call does nothing.
  const [moreList] = useState<MoreList>(() => ({
    onSetOverlay: (shown) => more.current?.dom?.onSetOverlay(shown),
  }));
  // The fallback keeps a missing value from becoming the text "undefined"; a number becomes a
  // string, the form in which workInfo is asked below.
  const uid = String(loginInfo.loginInfo.get('uid') ?? '');
  const text = (field: string) => String(loginInfo.loginInfo.get(field) ?? '');
  // The hook has to run at every drawing, so the value is switched and not the call; 0 means there
  // is nothing to tell.
  useBlinkingTitle(packConfig.isDesktop ? 0 : store.action.mainInfo.getNavsTotalMarkNum(true));

  // The unfolded column shows names whatever the setting says; only a folded one follows
  // showNavName.
  const isNameless = !mainInfo.navsUnfolded && !mainInfo.showNavName;
  // The whole address is searched, so the parameter counts in the query as well as after the hash.
  // It only adds a class: the column stays mounted and its hooks go on working.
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
      <div className="main-menu-box" ref={area} onContextMenu={openNavMenu}>
        <div className={`panel-frame-head-menu${isNameless ? ' hide-nav-tit' : ''}`}>
          {layout.head.map((entry) => (
            <NavItem key={entry.item.key} entry={entry} moreList={moreList} place="column" />
          ))}
          {layout.resident.length + layout.others.length > 0 && (
            <NavMore ref={more} layout={layout} moreList={moreList} />
          )}
        </div>
        <div className={`panel-frame-bom${isNameless ? ' hide-nav-tit' : ''}`}>
          {mainInfo.bottomNavs.map((item) => (
            <NavItem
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
