/*
 * Builds the context menu of the navigation from the place of the click and the store's state,
 * then hands it to RightMenus. Places are found by the closest matching ancestor, so a click on an
 * icon or a label counts for the item around it.
 */
import type { MouseEvent } from 'react';
import { getText } from '../../shared/lang';
import { RightMenus } from '../../shared/widgets/right-menus';
import { store } from '../store';

const MENU_LAYER = 8802;

export const foldText = (isUnfolded: boolean): string =>
  isUnfolded ? getText('nav.fold', '收起主导航区') : getText('nav.unfold', '展开主导航区');

/** The menu of the right button: what stands on the column, and how. */
export function openNavMenu(event: MouseEvent<HTMLElement>): void {
  const target = event.target as HTMLElement;
  const inMore = Boolean(target.closest('.pfb-sub-menu'));
  const isArea = target === event.currentTarget;
  // Returning before preventDefault leaves the browser's own menu alone, for instance over the
  // items at the foot.
  if (!isArea && !inMore && !target.closest('.panel-frame-head-menu')) return;
  event.preventDefault();
  event.stopPropagation();

  const { action, state } = store;
  const { navsUnfolded, showNavName, navConfs } = state.mainInfo;
  const list = [];
  // The button that opens the popup is a nav-item as well but has no data-appid, so it yields no
  // key and no entry for keeping.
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
    // Switching the names is offered only while the column is folded.
    list.push(navsUnfolded ? [fold] : [names, fold]);
  }
  if (list.length === 0) return;
  RightMenus.show({ left: event.clientX, top: event.clientY, list, zIndex: MENU_LAYER });
}
