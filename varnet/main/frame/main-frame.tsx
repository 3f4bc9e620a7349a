/*
 * Draws the screen of a logged-in user and ties what runs during a login to the time this screen
 * is mounted. On mounting, `startSession` starts the connection monitor, subscribes to server
 * pushes and to the event bus, and asks for the first data; the function it returns undoes this on
 * unmounting. Pushes are read as records of unknown shape and handed to the store's actions. The
 * screen in turn reads the store to decide whether the search lies over it.
 */
import { observer } from 'mobx-react';
import { useLayoutEffect } from 'react';
import { afterList } from '../../shared/answers/after-list';
import { packConfig } from '../../shared/app-config';
import { askForApps } from '../../shared/apps/app-hosts';
import { im } from '../../shared/page/event-names';
import { pageParams } from '../../shared/values/address';
import { DarkWatermarkOrNull, WatermarkOrNull } from '../../shared/widgets/watermark-helpers';
import { inDesktop } from '../desktop';
import { event } from '../event/bus';
import { io } from '../io';
import { SearchOverlay } from '../search';
import { store } from '../store';
import { watchActivity } from './activity';
import { ConnectionMonitor } from './connection-monitor';
import { ConnectionBar } from './connection-notice';
import { onKicked } from './kick';
import { NavSidebar } from './nav-sidebar';
import { PanelContent } from './panel-content';
import './main-frame.css';

type Rec = Record<string, unknown>;

declare global {
  interface Window {
    _wvq_debug_apptodo?: unknown;
  }
}

// Set to something truthy from the console, this makes `onTodo` log each push with the ids found
// in it.
window._wvq_debug_apptodo = 0;

/**
 * Null, text and numbers turn into an empty record, so a push that lacks a level ends in
 * `undefined` and not in a throw.
 */
const recordOf = (value: unknown): Rec =>
  value && typeof value === 'object' ? (value as Rec) : {};

function datasOf(push: Rec, field: string): unknown {
  return recordOf(recordOf(push[field]).content).datas;
}

function onTodo(push: Rec): void {
  const datas = datasOf(push, 'notice');
  // `datas` may be one entry or a list: `[{ app_id: 7 }, {}]` gives `['7']`. A missing `datas`
  // gives no ids, and so no request.
  const ids = [datas].flat().flatMap((entry) => {
    const { app_id } = recordOf(entry);
    return app_id ? String(app_id) : [];
  });
  if (window._wvq_debug_apptodo) console.log('代办状态变化：', push, ids);
  if (ids.length > 0) void store.action.mainInfo.getAppsBadge(ids);
}

function onAliasChange(push: Rec): void {
  const { ptg, alias, description } = recordOf(datasOf(push, 'push_msg'));
  if (!ptg) return;
  // A field that the push lacks is passed on as an empty string.
  store.action.userInfo.updateAlias(ptg, {
    alias: String(alias ?? ''),
    description: String(description ?? ''),
  });
}

/** A page inside another site opens the conversation that its address names. */
function openNamedConversation(): void {
  if (!packConfig.login.showIframe) return;
  const sessionId = pageParams.toconv_id || pageParams.touid;
  if (!sessionId) return;
  const type = pageParams.toconv_type;
  event.emit(im.createSession, { sessionId, type: type || undefined });
}

/** From the break on, no news of the organisation's rules arrives. */
function doubtRules(line: 'online' | 'offline'): void {
  if (line === 'offline') store.action.mainInfo.configRenewal.doubt();
}

/** Starts everything that runs while somebody is logged in. Returns a function that stops it. */
function startSession(): () => void {
  const monitor = new ConnectionMonitor();
  const endActivity = watchActivity(() => monitor.onUnlock());
  // On before the monitor starts, so that a change during its start is heard.
  event.on('socketStateChange', doubtRules);
  event.on('pellinWebSocketRebirth', store.action.renewals.begin);
  void inDesktop((host) => {
    void host.setDockIcon('def');
    void host.setLoginState(true);
    // Tells the host which addresses belong to apps: one may open in a window of its own before the
    // user has seen the workbench.
    afterList(askForApps);
  });
  monitor.start();
  void store.action.mainInfo.getCompanyConfig();
  void store.action.renewals.now('aliases');
  afterList(store.action.mainInfo.getSensitive);
  io.login.ToKicked.on(onKicked);
  io.application.ToTodoNotice.on(onTodo);
  io.application.ToAliasChangeNotice.on(onAliasChange);
  openNamedConversation();

  return () => {
    monitor.stop();
    io.login.ToKicked.offAll();
    io.application.ToTodoNotice.offAll();
    io.application.ToAliasChangeNotice.offAll();
    const { userInfo, loginInfo, mainInfo, file, cloud } = store.action;
    for (const action of [userInfo, loginInfo, mainInfo, file, cloud]) action.destroy();
    endActivity();
    // `off` needs the very function that `on` was given, so neither listener can be an inline
    // arrow. `begin` is taken off before `end` runs; a link that comes back can then not start the
    // renewals again.
    event.off('socketStateChange', doubtRules);
    event.off('pellinWebSocketRebirth', store.action.renewals.begin);
    store.action.renewals.end();
  };
}

/** The screen of a logged-in user. */
export const MainFrame = observer(function MainFrame() {
  // The empty list binds the session to the mounting: later renders neither start it again nor
  // stop it.
  useLayoutEffect(startSession, []);
  return (
    <>
      <div className="panel-frame-box">
        <div className="panel-frame">
          <NavSidebar />
          <div className="panel-frame-body">
            <ConnectionBar />
            <PanelContent />
          </div>
        </div>
      </div>
      {store.state.mainInfo.searchView && <SearchOverlay />}
      <WatermarkOrNull />
      <DarkWatermarkOrNull />
    </>
  );
});
