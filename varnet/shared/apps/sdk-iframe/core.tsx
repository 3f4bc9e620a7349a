/*
 * Runs one web app in a box and shows what went wrong in it. An effect starts the app through
 * `runApp`, which reports back: the host goes into state, from where it gets visibility and
 * parameters, and a failure is drawn as an alert. Reloading first asks the app to go and then
 * raises `starts`, whose effect ends the old run before it begins the next.
 */
import { useStable } from 'component-kit/use-stable';
import { type MouseEvent, useEffect, useReducer, useRef, useState } from 'react';
import type { H5AppHost } from '../../../sdk/host';
import { getText } from '../../lang';
import { RetryLink } from '../../widgets/retry-link';
import { RightMenus } from '../../widgets/right-menus';
import { SvgIcon } from '../../widgets/svg-icon';
import { ToolButton } from '../../widgets/tool-button';
import { COME_BACK, leaveApp } from '../leave-app';
import { useAppKeys } from './app-keys';
import { type AppOptions, type Failure, runApp } from './run-app';

/** What we use of the element that the desktop runtime has for outside pages. */
interface Tools extends HTMLElement {
  isDevToolsOpened(): boolean;
  openDevTools(): void;
  closeDevTools(): void;
}

/**
 * Looks for the method, not the platform: without it there is no menu, and the button's title
 * speaks of refreshing only.
 */
const toolsOf = (host?: H5AppHost): Tools | undefined =>
  host?.element && 'openDevTools' in host.element ? (host.element as Tools) : undefined;

function showTools(event: MouseEvent, view: Tools): void {
  const isOpen = view.isDevToolsOpened();
  const title = isOpen
    ? getText('h5app.closeConsole', '关闭控制台')
    : getText('h5app.openConsole', '打开控制台');
  const onClick = () => (isOpen ? view.closeDevTools() : view.openDevTools());
  const { clientX: left, clientY: top } = event;
  RightMenus.show({ left, top, list: [[{ title, onClick }]] });
}

interface CoreProps extends AppOptions {
  isHidden: boolean;
  isInFront: boolean;
  /** Operations of the container. */
  own: Record<string, (data?: unknown) => unknown>;
  onAppInited(): void;
  /**
   * Gets an empty text whenever a start clears the last failure.
   */
  onErrorChange(text: string): void;
}

/** One web app with what went wrong in it. It starts when this mounts, and ends with it. */
export function SdkIframeCore(props: CoreProps) {
  const { isHidden, isInFront, own, onAppInited, onErrorChange, ...app } = props;
  const box = useRef<HTMLDivElement>(null);
  const [host, setHost] = useState<H5AppHost>();
  const [failure, setFailure] = useState<Failure>();
  const [starts, start] = useReducer((count: number) => count + 1, 0);
  // A failed app counts as hidden though the page is in view, until a new start clears the
  // failure.
  const visibility = isHidden || failure ? 'hidden' : 'visible';
  const handKeys = useAppKeys(host?.element, isInFront);

  const show = useStable((next?: Failure) => {
    setFailure(next);
    onErrorChange(next?.text ?? '');
  });
  // The options are read when a run starts. Changing one later, such as `timeout`, doesn't restart
  // the app, since the effect below depends on `starts` alone.
  const run = useStable((container: HTMLElement) =>
    runApp(app, {
      container,
      api: own,
      visibility: () => (isHidden ? 'hidden' : 'visible'),
      onInited: onAppInited,
      onLoad: handKeys,
      onFailure: show,
      onHost: setHost,
    }),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: `starts` begins anew
  useEffect(() => {
    show(undefined);
    const end = box.current && run(box.current);
    return () => {
      // Ends the run before the host is forgotten. A run whose host code is still loading then
      // creates none, and the effects below don't reach a destroyed host.
      end?.();
      setHost(undefined);
    };
  }, [starts]);

  useEffect(() => {
    const container = box.current;
    // `leaveApps` sends this to apps that have already gone, so the app starts without being asked
    // to leave.
    container?.addEventListener(COME_BACK, start);
    return () => container?.removeEventListener(COME_BACK, start);
  }, []);

  useEffect(() => {
    // The page may have been hidden while the host's code was loading. The host then began with
    // the older state, and catches up here.
    if (host && host.visibleState !== visibility) host.onVisibilityChange(visibility);
  }, [host, visibility]);

  // An app that runs already gets the parameters with which it was opened again: the container is
  // then drawn anew.
  useEffect(() => {
    if (!isHidden) void host?.sendH5AppParams();
  });

  // Without a frame in the box, as when the host's code didn't load, `leaveApp` goes on at once.
  const reload = () => leaveApp(box.current, start);
  const view = toolsOf(host);
  const refresh = getText('h5app.refresh', '刷新');
  return (
    <div className="skd-iframe">
      <div className="sdk-app" ref={box} />
      {failure && (
        <div className="sdk-error" role="alert">
          <SvgIcon type="app-gone" />
          <p>{failure.text}</p>
          {failure.canRetry && <RetryLink onClick={reload} />}
        </div>
      )}
      <ToolButton
        icon="refresh_normal"
        className="sdk-reload"
        title={view ? getText('h5app.refreshOrTools', '刷新(右键可以开关开发者工具)') : refresh}
        aria-label={refresh}
        onClick={reload}
        onContextMenu={(event) => {
          if (!view) return;
          event.preventDefault();
          showTools(event, view);
        }}
      />
    </div>
  );
}
