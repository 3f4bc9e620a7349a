/** What a mini-app's window and the host tell each other: the names of the channels and what travels there. */

/** The one channel on which the page stands still until the host has answered; both are texts. */
export const requestChannel = 'postMessages';

/** How a request text begins; its JSON follows at once. */
export const syncPrefix = 'wvjbscheme://return/_fetchSyncQueue/';
export const asyncPrefix = 'wvjbscheme://return/_fetchQueue/';

/** What the shell page tells the host: channel name to the values sent. */
export interface ShellNews {
  appMinimize: [];
  getFeedbackAndShow: [];
  appReload: [];
  openDevServer: [];
  openDevTools: [];
  /** 0 confirms, 1 cancels. */
  closeAlert: [buttonIndex: number];
  closePrompt: [buttonIndex: number, value: string];
  /** The chosen item, or -1. */
  closeActionSheet: [tapIndex: number];
  closeImgModal: [buttonIndex: number];
  viewLargeImage: [image: string];
  /** The page now shown, with its query. */
  pageRoute2Main: [pagePath: string];
}

/**
 * What the host tells the shell page: channel name to the values sent. What is `unknown` comes from the
 * app as it stands; the shell page reads of it what it can.
 */
export interface ShellOrders {
  /** `pages` is the address below which the app's pages lie, ending with "/"; absent after a failure. */
  /** What the client speaks: "zh" or "en". */
  languageChange: [language: string];
  setConfig: [config: ShellConfig, pages?: string];
  asyncQueue: [answer: { responseId: string; responseData: ApiResult }];
  pushRouteStack: [pagePath: string, clearsHistory?: boolean];
  setNavigationBarTitle: [bar: unknown];
  setBackgroundColor: [bar: unknown];
  navigateBack: [how: unknown];
  switchTab: [pagePath: string];
  showAlert: [alert: unknown];
  showActionSheet: [sheet: unknown];
  showLoading: [title: unknown];
  hideLoading: [];
  showPrompt: [prompt: unknown];
  showErrPanel: [text: string];
  /** The picture comes as an address that the shell page can show. */
  showFeedback: [image: string, appName: string];
  showToast: [toast: unknown];
  showImgModal: [modal: unknown];
}

export const shellNews = [
  ...(['appMinimize', 'getFeedbackAndShow', 'appReload', 'openDevServer', 'openDevTools'] as const),
  ...(['closeAlert', 'closePrompt', 'closeActionSheet', 'closeImgModal'] as const),
  ...(['viewLargeImage', 'pageRoute2Main'] as const),
] satisfies (keyof ShellNews)[];

export const shellOrders = [
  ...([
    'languageChange',
    'setConfig',
    'asyncQueue',
    'pushRouteStack',
    'setNavigationBarTitle',
  ] as const),
  ...(['setBackgroundColor', 'navigateBack', 'switchTab', 'showAlert', 'showActionSheet'] as const),
  ...(['showLoading', 'hideLoading', 'showPrompt', 'showErrPanel', 'showFeedback'] as const),
  ...(['showToast', 'showImgModal'] as const),
] satisfies (keyof ShellOrders)[];

/** All that the shell page, and through it the app's pages, get of the host: the page global `MiniAppBridge`. */
export type MiniAppBridge = {
  postMessages(request: string): string;
} & { [News in keyof ShellNews]: (...values: ShellNews[News]) => void } & {
  [Order in keyof ShellOrders]: (
    listener: (event: unknown, ...values: ShellOrders[Order]) => void,
  ) => void;
};

/** Everything in it was written by the app's author: a field may be missing or of any other type. */
export interface AppManifest {
  pages?: {
    route?: string;
    window?: {
      navigationBarTitleText?: string;
      navigationBarTextStyle?: string;
      navigationBarBackgroundColor?: string;
    };
  }[];
  entryPagePath?: string;
  tabBar?: {
    list?: { text?: string; pagePath?: string; iconPath?: string; selectedIconPath?: string }[];
  };
  window?: { defaultWidth?: number; defaultHeight?: number };
  feedback?: { pic?: string };
  /** The runtime's own mark. */
  devServerMode?: boolean;
}

/** The server's description of a mini-app. */
export interface AppInfo {
  err_code?: string;
  err_msg?: string;
  datas?: {
    name?: string;
    package_fid?: string;
    md5?: string;
    public_package_config?: { fid?: string; md5?: string };
    logo_media_id?: string;
    logo_url?: string;
  };
}

export interface ShellConfig extends AppManifest {
  /** The page wanted first, with its query. */
  url?: string;
  app_id: string;
  version_type: string;
  appInfo?: AppInfo;
}

/** The answer to a request of the app's pages. A failure may carry more fields of its cause. */
export interface ApiResult {
  errcode: string;
  errmsg: string;
  data?: unknown;
}
