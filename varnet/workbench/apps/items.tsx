/*
 * Draws apps as a list of buttons, in the order that appsOf gives them. A click goes to openApp, a
 * right click to a menu with one entry that pins or unpins. An app with a hindrance gets the class
 * and the text of its reason.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import type { MouseEvent, ReactNode } from 'react';
import { getText } from '../../shared/lang';
import { AppIcon } from '../../shared/widgets/app-icon';
import { RightMenus } from '../../shared/widgets/right-menus';
import type { WorkbenchApp } from '../store';
import type { AppToOpen } from '../tabs/tabs';
import { hindrance, openApp } from './open-app';
import { isPinned, pin, unpin } from './pinning';
import { appsOf } from './shown';

function showMenu(event: MouseEvent, app: WorkbenchApp): void {
  // Comes before the early return, so the browser's own menu stays away even where no menu is
  // shown.
  event.preventDefault();
  const pinned = isPinned(app.app_id);
  // An app that can't run here can't be pinned, but one that is already pinned can still be
  // removed.
  if (hindrance(app) && !pinned) return;
  const entry = pinned
    ? { title: getText('workbench.unpin', '移出常用'), onClick: () => void unpin(app.app_id) }
    : { title: getText('workbench.pin', '设为常用'), onClick: () => pin(app.app_id) };
  RightMenus.show({ left: event.clientX, top: event.clientY, list: [[entry]] });
}

interface AppItemsProps {
  ids?: readonly string[];
  openInTab(app: AppToOpen): void;
  /** Stands after the apps. */
  children?: ReactNode;
}

/**
 * Without ids the list has no apps, yet the children are still drawn.
 */
export const AppItems = observer(function AppItems({ ids, openInTab, children }: AppItemsProps) {
  return (
    <ul className="workbench-apps">
      {appsOf(ids).map((app) => {
        // The reason only changes the look. The button still takes clicks, so that openApp can
        // answer, as it does with a warning for a mini app in the browser.
        const reason = hindrance(app);
        return (
          <li key={app.app_id}>
            <button
              type="button"
              className={classNames('workbench-app', reason?.className)}
              title={app.name}
              data-app-id={app.app_id}
              onClick={() => openApp(app, openInTab)}
              onContextMenu={(event) => showMenu(event, app)}
            >
              <AppIcon logo_url={app.logo_url} />
              <span>{app.name}</span>
              {reason && <em>{reason.text}</em>}
            </button>
          </li>
        );
      })}
      {children}
    </ul>
  );
});
