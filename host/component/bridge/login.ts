import type { HostResult } from '../../channel';
import { loginWinSize, mainWinDefaultSize } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { HostWindow } from '../../types';
import { fields, idText, text, texts } from '../util/read';
import { minimumOf } from '../window/minimum';
import { endSessionsOfOthers } from './cookies';
import { operations, type Sent } from './operations';

/**
 * While a window leaves full screen, the platform may undo a new size. After this time it doesn't.
 */
const SETTLED_MS = 300;

/** What the main page reports of its login, and the two layouts of the main window. */
export function loginOperations(main: MainLogic) {
  let _hasLogin = false;
  let _hasSesListReady = false;
  let __webFedConf = '';
  const appHosts = new Set<string>();

  return operations({
    setLoginState(data: Sent<boolean>): void {
      _hasLogin = data === true;
      if (!_hasLogin) {
        _hasSesListReady = false;
        appHosts.clear();
      }
      main.appSdk.emit(_hasLogin ? 'userLogined' : 'userLogout');
    },
    getLoginState: (): boolean => _hasLogin,

    sessionListReady(): void {
      _hasSesListReady = true;
      main.appSdk.emit('sesListReady');
    },
    getSesListState: (): boolean => _hasSesListReady,

    /** The content server's address, which the settings of the link policy call "<web-fed>". */
    setWebFedConf(data: Sent<string>): void {
      __webFedConf = text(data);
    },
    getWebFedConf: (): string => __webFedConf,

    /**
     * Hosts of the organisation's apps: their pages may use the camera and the like without asking.
     */
    addAppHosts(data: Sent<string[]>): void {
      for (const host of texts(data)) appHosts.add(host);
    },
    getAppHosts: (): ReadonlySet<string> => appHosts,

    openResize(data: Sent<string>): void {
      const win = main.mainWindow;
      if (!win) return;
      const uid = idText(data);
      if (uid) endSessionsOfOthers(main, uid);
      const { width, height } = storedSize(main, uid);
      setResizable(win, true);
      const minimum = minimumOf(win);
      win.setMinimumSize(minimum.width, minimum.height);
      win.setSize(width, height);
      win.center();
      if (main.localSetting.get(`WindowMaximized_${uid}`) === true) win.maximize();
      // Set last: from here on, the window's size is stored as the user's choice.
      main._currImUid = uid || null;
      void main.onLoginSuccess();
    },

    backToLogin(): void {
      main._currImUid = null;
      const win = main.mainWindow;
      if (!win) return;
      if (win.isFullScreen()) win.setFullScreen(false);
      if (win.isMaximized()) win.unmaximize();
      takeLoginSize(win);
      setTimeout(() => {
        // The next user may have logged in meanwhile.
        if (win.isDestroyed() || main._currImUid !== null) return;
        setResizable(win, false);
        takeLoginSize(win);
      }, SETTLED_MS);
      main.bridge.updateDock(0);
      main.bridge.updateTray(0);
      main.bridge.setMsgBoxConversations({ conversations: [] });
    },

    /** How pages of other windows reach the host API. */
    async callAppSdk(data): Promise<HostResult> {
      const { action, data: argument } = fields(data);
      if (typeof action !== 'string' || !action) {
        return { errCode: -1, errMsg: '参数错误，缺少action信息' };
      }
      if (!main.appSdk) return { errCode: -1, errMsg: '上下文环境异常' };
      return main.appSdk.call(action, argument);
    },
  });
}

function storedSize(main: MainLogic, uid: string): { width: number; height: number } {
  const { width, height } = fields(main.localSetting.get(`WindowSize_${uid}`));
  return Number(width) > 0 && Number(height) > 0
    ? { width: Number(width), height: Number(height) }
    : mainWinDefaultSize;
}

function setResizable(win: HostWindow, isResizable: boolean): void {
  win.setResizable(isResizable);
  win.setMaximizable(isResizable);
  win.setFullScreenable(isResizable);
}

function takeLoginSize(win: HostWindow): void {
  win.setMinimumSize(loginWinSize.width, loginWinSize.height);
  win.setSize(loginWinSize.width, loginWinSize.height);
  win.center();
}
