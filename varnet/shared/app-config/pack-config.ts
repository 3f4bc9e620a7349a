/*
 * Makes the one record of switches that tells the page what to show. On loading, it takes over the
 * record on `globalThis` if there is one. Otherwise `create` stores the defaults there and lets
 * the build's strings overwrite single fields in place, so whoever already holds the record sees
 * the changes. The bridge and the build's settings are read only then and must be set before this
 * module loads.
 */
import { messageKey } from './constants';

/** What of the client this page shows, from the build's switches. */
export interface PackConfig {
  isDesktop: boolean;
  isWindows: boolean;
  isMac: boolean;
  client_ver?: string;
  login: {
    showLogin: boolean;
    showLanguage: boolean;
    showIframe: boolean;
    changIframeUrlTo: string;
    showIp: boolean;
    changIpTo: string;
    goQR: boolean;
    passwordNoLimit: boolean;
    /** Names of the page's parameters that log the user in, or false. */
    authTransparent: string[] | false;
    loginTypeTransfer: string | undefined;
  };
  main: {
    showMessage: boolean;
    showContact: boolean;
    showWorkbench: boolean;
    defaultGo: string;
    MessageText: string;
    ContactText: string;
    showChangePassword: boolean;
    webTitle: string;
    sliceUpload: boolean;
    plugin: boolean;
    avatarUp: boolean;
    userInfoUp: boolean;
    showCompanyNumbers: boolean;
    showDepartmentNumbers: boolean;
  };
  im: { showConference: boolean };
}

function defaults(): PackConfig {
  const bridge = window.zxBridge;
  // The bridge alone marks the desktop client. One whose `isWindows` isn't exactly true counts as
  // a Mac; without a bridge all three flags are false.
  const isDesktop = bridge !== undefined;
  const isWindows = bridge?.isWindows === true;
  return {
    isDesktop,
    isWindows,
    isMac: isDesktop && !isWindows,
    login: {
      showLogin: true,
      showLanguage: true,
      showIframe: false,
      changIframeUrlTo: '',
      showIp: true,
      changIpTo: '',
      goQR: false,
      passwordNoLimit: false,
      authTransparent: false,
      loginTypeTransfer: '1',
    },
    main: {
      showMessage: true,
      showContact: true,
      showWorkbench: true,
      defaultGo: messageKey,
      MessageText: '',
      ContactText: '',
      showChangePassword: true,
      webTitle: '',
      sliceUpload: true,
      plugin: false,
      avatarUp: true,
      userInfoUp: true,
      showCompanyNumbers: true,
      showDepartmentNumbers: true,
    },
    im: { showConference: true },
  };
}

function isOauthLogin({ oauth_login, oauth_url }: Record<string, string | undefined>): boolean {
  // Without an address the login by another site stays off, with a warning, and the ordinary login
  // remains: hiding it would leave nothing to log in with.
  if (oauth_login !== '1') return false;
  if (!oauth_url) console.warn('打包配置错误', { oauth_login, oauth_url });
  return Boolean(oauth_url);
}

/** Every switch acts on its exact text only; anything else leaves the default. */
function applyBuild({ login, main, im }: PackConfig, build: Record<string, string | undefined>) {
  // The single switches below can hide more of the login, but none of them shows again what is
  // hidden here.
  if (isOauthLogin(build)) {
    login.showLogin = false;
    login.showLanguage = false;
    login.showIp = false;
    login.showIframe = true;
    login.changIframeUrlTo = build.oauth_url ?? '';
  }
  if (build.show_login === '0') login.showLogin = false;
  // Passes on any other value as it stands: "2" gives "2", and a missing one gives undefined, not
  // the default "1".
  if (build.login_type !== '1') login.loginTypeTransfer = build.login_type;
  // "a,b" gives two names. Blanks around a comma stay part of the names, and an empty text leaves
  // false.
  if (build.auth_transparent) login.authTransparent = build.auth_transparent.split(',');
  if (build.show_server_ip === '0') login.showIp = false;
  // A page opened from a file has no host, and only then does the build's address count.
  const server = location.host ? location.origin : build.server_ip;
  if (server) login.changIpTo = server;
  if (build.QRCode_login === '1') login.goQR = true;
  if (build.web_title) main.webTitle = build.web_title;
  // Unlike the title above, an empty text is taken over here; only a missing one leaves the
  // default.
  if (build.default_go !== undefined) main.defaultGo = build.default_go;
  if (build.message === '0') main.showMessage = false;
  if (build.contact === '0') main.showContact = false;
  if (build.workbench === '0') main.showWorkbench = false;
  if (build.plugin === '1') main.plugin = true;
  if (build.modify_pass === '0') main.showChangePassword = false;
  // The sense is turned round: "0" for the limit switches `passwordNoLimit` on.
  if (build.password_limit === '0') login.passwordNoLimit = true;
  if (build.conference === '0') im.showConference = false;
  if (build.slice_upload === '0') main.sliceUpload = false;
  if (build.show_company_numbers === '0') main.showCompanyNumbers = false;
  if (build.show_department_numbers === '0') main.showDepartmentNumbers = false;
}

declare global {
  // It has to be `var`: TypeScript doesn't make `let` or `const` properties of `globalThis`.
  var _zxPackConfig: PackConfig | undefined;
}

function create(): PackConfig {
  const config = defaults();
  // Stored before the switches apply: whoever asks meanwhile gets the record that they complete.
  globalThis._zxPackConfig = config;
  const build = window.projectOtherConfig ?? {};
  // A missing version is only logged. The page goes on, and `client_ver` stays undefined in the
  // record.
  if (build.client_ver) config.client_ver = build.client_ver;
  else {
    console.error(
      '[IM前端开发者注意] 请保证 projectOtherConfig.client_ver 配置存在，以符合服务端相关逻辑预期。',
    );
  }
  applyBuild(config, build);
  return config;
}

/** One record for the page: the first module makes it, the others take it over. */
export const packConfig: PackConfig = globalThis._zxPackConfig ?? create();
