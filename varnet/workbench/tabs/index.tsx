import './tabs.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { workbenchKey } from '../../shared/app-config';
import { SdkIframe, type SdkIframeHandle } from '../../shared/apps/sdk-iframe';
import { getText } from '../../shared/lang';
import { mainAction, mainState } from '../../shared/page';
import { record } from '../../shared/values/read';
import { AppIcon } from '../../shared/widgets/app-icon';
import { RightMenus } from '../../shared/widgets/right-menus';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { ToolButton } from '../../shared/widgets/tool-button';
import { WorkbenchAppsPanel } from '../apps';
import { Strip, scrollTo } from '../strip';
import { MoreMenu } from '../strip/more-menu';
import { APPS, type AppTab, useTabs } from './tabs';

const MENU_PATIENCE_MS = 150;

interface TabProps {
  name: string;
  icon: ReactNode;
  isCurrent: boolean;
  onSelect(): void;
  onMenu(event: MouseEvent): void;
  onClose?(): void;
}

const CloseButton = ({ onClose }: { onClose(): void }) => (
  <ToolButton
    icon="close"
    title={getText('button.close', '关闭')}
    onClick={(event) => {
      event.stopPropagation();
      onClose();
    }}
  />
);

function Tab({ name, icon, isCurrent, onSelect, onMenu, onClose }: TabProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the menu's entries stand elsewhere, too
    <div
      className={classNames('workbench-tab', isCurrent && 'active')}
      title={name}
      onContextMenu={onMenu}
    >
      <button type="button" role="tab" aria-selected={isCurrent} onClick={onSelect}>
        {icon}
        <span className="one-line">{name}</span>
      </button>
      {onClose && <CloseButton onClose={onClose} />}
    </div>
  );
}

/** The organisation's apps, each in a tab of its own beside the first one, which lists them. */
export const WorkbenchView = observer(function WorkbenchView() {
  const { tabs, current, select, openInTab, restart, close: remove, openInBroswer } = useTabs();
  const [hidden, setHidden] = useState<readonly number[]>([]);
  const frames = useRef(new Map<string, SdkIframeHandle>());
  const loadApps = useRef<() => void>(undefined);
  const strip = useRef<HTMLElement>(null);
  const currentTab = tabs.find(({ app_id }) => app_id === current);
  const isHere = mainState()?.mainInfo.currNav.key === workbenchKey;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab has become the current one
  useEffect(() => {
    scrollTo(strip.current?.querySelector('.workbench-tab.active'));
  }, [current]);

  const close = (key: string) => frames.current.get(key)?.leave(() => remove(key));
  const refresh = (key: string): void => {
    if (key === APPS) loadApps.current?.();
    else frames.current.get(key)?.onRefresh();
  };
  /**
   * Restarts an app in its tab and brings it to the front, since the shell's navigation may not
   * know it.
   */
  const comingBack = (tab: AppTab) => ({
    api: {
      'biz.navigation.restart': async (params: unknown) => {
        await restart(tab, record(params));
        refresh(tab.app_id);
      },
    },
    bringUp() {
      mainAction()?.mainInfo.setCurrent(workbenchKey);
      select(tab.app_id);
    },
  });
  const showMenu = (event: MouseEvent, tab?: AppTab, onHide?: () => void): void => {
    event.preventDefault();
    event.stopPropagation();
    const entries = [
      { title: getText('h5app.refresh', '刷新'), onClick: () => refresh(tab?.app_id ?? APPS) },
      ...(tab
        ? [
            {
              title: getText('workbench.browser', '浏览器打开'),
              onClick: () => void openInBroswer(tab),
            },
            { title: getText('button.close', '关闭'), onClick: () => close(tab.app_id) },
          ]
        : []),
    ];
    RightMenus.show({ left: event.clientX, top: event.clientY, list: [entries], onHide });
  };

  const title = getText('workbench.title', '工作台');
  const all = [undefined, ...tabs];
  return (
    <main className="workbench">
      <header className="workbench-head" ref={strip}>
        <Strip className="workbench-tabs" label={title} onHidden={setHidden}>
          {all.map((tab) => {
            const key = tab?.app_id ?? APPS;
            return (
              <Tab
                key={key}
                name={tab?.name ?? title}
                icon={tab ? <AppIcon logo_url={tab.logo_url} /> : <SvgIcon type="iconyingyong" />}
                isCurrent={key === current}
                onSelect={() => select(key)}
                onMenu={(event) => showMenu(event, tab)}
                onClose={tab && (() => close(key))}
              />
            );
          })}
        </Strip>
        {hidden.length > 0 && (
          <MoreMenu
            className="tool"
            title={getText('workbench.more', '更多')}
            trigger={<SvgIcon type="icongengduo" />}
            patience={MENU_PATIENCE_MS}
          >
            {(closeMenu, keepMenu) =>
              all.map((tab, index) => {
                if (!hidden.includes(index)) return null;
                const key = tab?.app_id ?? APPS;
                return (
                  // biome-ignore lint/a11y/noStaticElementInteractions: as on the tab itself
                  <div
                    key={key}
                    title={tab?.name ?? title}
                    onContextMenu={(event) => {
                      keepMenu();
                      showMenu(event, tab, closeMenu);
                    }}
                  >
                    <button
                      type="button"
                      role="menuitem"
                      className={classNames('one-line', key === current && 'active')}
                      onClick={() => {
                        select(key);
                        closeMenu();
                        scrollTo(strip.current?.querySelectorAll('.workbench-tab')[index]);
                      }}
                    >
                      {tab?.name ?? title}
                    </button>
                    {tab && <CloseButton onClose={() => close(key)} />}
                  </div>
                );
              })
            }
          </MoreMenu>
        )}
        <span className="workbench-tools">
          <ToolButton
            icon="refresh_normal"
            title={getText('h5app.refresh', '刷新')}
            onClick={() => refresh(current)}
          />
          <ToolButton
            icon="open-outside"
            title={getText('workbench.inBrowser', '在浏览器打开')}
            disabled={!currentTab}
            onClick={() => currentTab && void openInBroswer(currentTab)}
          />
        </span>
      </header>
      <div className="workbench-body">
        <div className="workbench-pane" inert={current !== APPS}>
          <WorkbenchAppsPanel
            openInTab={openInTab}
            bindLoadApps={(load) => {
              loadApps.current = load;
            }}
          />
        </div>
        {tabs.map((tab) => {
          const { app_id: id, name, signedUrl } = tab;
          return (
            <div key={id} className="workbench-pane" inert={id !== current}>
              <SdkIframe
                ref={(frame) => {
                  if (frame) frames.current.set(id, frame);
                  else frames.current.delete(id);
                }}
                id={id}
                title={name}
                {...comingBack(tab)}
                url={signedUrl}
                visible
                hideHead
                isListed
                isInFront={isHere && id === current}
                onClose={() => close(id)}
              />
            </div>
          );
        })}
      </div>
    </main>
  );
});
