import type { Bridge } from '.';

/** The kinds of windows whose pages may ask the host for something. */
export type WindowKind = 'main' | 'viewer' | 'browser';

type Operations = readonly (keyof Bridge)[];

/** A name here also makes the operation a function of the main page. */
export const mainPageOperations = [
  'updateThemeInfo',
  'forceSameSiteNone',
  'disableForceSameSiteNone',
  'disableGpu',
  'hasDisableGpu',
  'setOpenAtLogin',
  'getOpenAtLogin',
  'setLoginState',
  'setWebFedConf',
  'sessionListReady',
  'getDesktopCapturerSources',
  'selectedMinimizeWindowById',
  'cropMainPage2DataURL',
  'openUrl',
  'trashItem',
  'copyImgToClipboard',
  'openPicPreview',
  'openBrowserWindow',
  'openFile',
  'showFileInFolder',
  'pathExist',
  'pathsExists',
  'setDockIcon',
  'updateDock',
  'dockBounce',
  'updateTray',
  'openResize',
  'backToLogin',
  'setZoomFactor',
  'getZoomFactor',
  'forceReload',
  'isFullScreen',
  'setFullScreen',
  'isMaximized',
  'maximize',
  'unmaximize',
  'maximizeToggle',
  'minimize',
  'close',
  'isActive',
  'comeToFront',
  'isEmojiPanelSupported',
  'showEmojiPanel',
  'getMediaAccessStatus',
  'askForMediaAccess',
  'setSnipHideWin',
  'getSnipHideWin',
  'openScreenShot',
  'getHotkeysConf',
  'setHotkeysConf',
  'openZoom',
  'openWindowsZoom',
  'downloadURL',
  'getDownloadPath',
  'saveClipboardImage',
  'choosePath',
  'chooseFiles',
  'chooseDirs',
  'chooseDownloadPath',
  'getDownloadInfos',
  'addDownloadInfo',
  'delDownloadInfo',
  'cancelDownload',
  'openMiniApp',
  'dragFile',
  'getAppsPath',
  'unzip',
  'installUpdate',
  'getHomePath',
  'hasLintra',
  'installLintra',
  'relaunch',
  '_initMsgBox',
  'setMsgBoxConversations',
  'execPaste',
  'getCacheSize',
  'clearCache',
  'dropPageDatabase',
  'printToPDF',
  'isArm',
] as const satisfies Operations;

/** The operations that a page may request, by the kind of its window. All others are the host's own. */
export const allowLists: Record<WindowKind, Operations> = {
  main: mainPageOperations,
  viewer: [
    'readPicDatas',
    'sendPicPreviewEvent',
    'imgOcrTxt',
    'setPicZoomFactor',
    'minimize',
    'maximizeToggle',
    'showMainWinByDemand',
    'showFileInFolder',
  ],
  browser: [
    'callAppSdk',
    'runWinMethod',
    'openNativeScreenShare',
    'forwardTextMsg',
    'comeToFront',
    'onBeforeClose',
    'offBeforeClose',
    'clearBeforeClose',
    'getDesktopCapturerSources',
    'selectedMinimizeWindowById',
  ],
};

/** Of these a browser window gets an answer only while it shows a page of a trusted host. */
export const trustedOnly: Operations = [
  'callAppSdk',
  'runWinMethod',
  'openNativeScreenShare',
  'getDesktopCapturerSources',
  'selectedMinimizeWindowById',
];

/** What stands behind functions that start scripts add: `getStatByPath`, `secrets`, saving a picture. */
export const startScriptOperations: Record<WindowKind, Operations> = {
  main: ['statPath', 'listFolder', 'readFilePart', 'keepSecret', 'readSecret', 'removeSecret'],
  viewer: ['savePicture', 'makeRoomForPicText'],
  browser: [],
};

/** The few of them that the main window's page may wait for, standing still. */
export const blockingOperations: Operations = ['getClipboardPaths', 'readSecret'];
