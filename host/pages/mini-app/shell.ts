/*
 * Joins the parts around an app's pages and connects them to the host's bridge. Each order from
 * the host goes to one of the parts, after its loose values have been read. Moves between pages
 * run through `Routes`, which loads the address into the frame, and then has the title bar, the
 * tab bar and the host told of the page. Answers of panels and requests to share go back over the
 * same bridge. The parts share the current `app`, which each `setConfig` replaces.
 */
import { asyncPrefix, type MiniAppBridge } from '../../component/miniapps/channels';
import { isHomeOrTab } from '../../component/miniapps/page-paths';
import { fields } from '../../component/util/read';
import { find } from '../dom';
import { readApp } from './app';
import { Frame } from './frame';
import { Loading } from './loading';
import { Lock } from './lock';
import { Menu } from './menu';
import { alertPanel } from './panels/alert';
import { imagesPanel } from './panels/images';
import { errorPanel, feedbackPanel } from './panels/notices';
import { Panels } from './panels/panels';
import { promptPanel } from './panels/prompt';
import { sheetPanel } from './panels/sheet';
import { Routes } from './routes';
import { speak, writeName } from './speech';
import { TabBar } from './tab-bar';
import { TitleBar } from './title-bar';
import { showToast } from './toast';
import { words } from './words';

/**
 * How long the menu takes to disappear: it must not be in the picture of the page that the host
 * takes for sharing.
 */
const SHARE_AFTER_MS = 200;

/**
 * The id of the shell's own request. The app's pages ignore the answer, since none of theirs has
 * this id.
 */
const SHARE_ID = 'mini-app-shell-share';

/** What stands around the pages of a mini-app. The host's orders may carry anything that the app said. */
export function startShell(bridge: MiniAppBridge): void {
  // An empty app until the first `setConfig`, so that orders which come earlier find one. The
  // callbacks read the variable when they run, and so see the latest app.
  let app = readApp({});
  // Shared, since both the loading sign and the panels lock the page.
  const lock = new Lock();
  const loading = new Loading(lock);
  const panels = new Panels(lock);

  // `tellShown` and `menu` are defined further down, so this callback must not run before
  // `startShell` has got past them.
  const frame = new Frame(find<HTMLIFrameElement>('iframe'), (page) => {
    // In the capture phase, so that the menu closes even if the app's own handler stops the click.
    page?.addEventListener('click', () => menu.close(), true);
    tellShown();
    menu.updateSharing();
  });
  const tellShown = () => {
    loading.hide();
    frame.tellShown();
  };

  const routes = new Routes({
    show: (address) => frame.show(address),
    markTab: (pagePath) => tabBar.mark(pagePath),
    // Uses `app`, which therefore has to be replaced before a route starts.
    onChange(pagePath, depth) {
      titleBar.showPage(app, pagePath, depth);
      tabBar.show(isHomeOrTab(app, pagePath));
      bridge.pageRoute2Main(pagePath);
    },
  });
  const titleBar = new TitleBar(() => {
    routes.back();
    tellShown();
  });
  const tabBar = new TabBar((pagePath) => routes.switchTab(pagePath));
  const menu = new Menu(bridge, {
    isPossible: () => frame.onShareAppMessage !== undefined,
    start() {
      // Asked for again, because the page may have changed since the item was enabled. The page
      // describes itself at once; only the sending waits.
      const describe = frame.onShareAppMessage;
      if (!describe) return;
      const request = {
        handlerName: 'biz.util.shareApp',
        data: describe(),
        callbackId: SHARE_ID,
      };
      const text = asyncPrefix + JSON.stringify(request);
      setTimeout(() => bridge.postMessages(text), SHARE_AFTER_MS);
    },
  });

  bridge.languageChange((_event, language) => speak(language));
  // `routes.start` comes last: it leads to `onChange`, which needs the new app and its tabs, as a
  // bar without tabs stays hidden.
  bridge.setConfig((_event, config, pages) => {
    app = readApp(config, pages);
    tabBar.setTabs(app);
    menu.setApp(app);
    // Without Electron, the system's title bar shows the page's title and icon.
    writeName(find('title'), app.name);
    if (app.logo) find<HTMLLinkElement>('link[rel=icon]').href = app.logo;
    find('.trial-badge').hidden = !app.isTrial;
    routes.start(app);
  });
  bridge.asyncQueue((_event, answer) => frame.answer(answer));

  // An empty path opens nothing and only tells the page that it shows again.
  bridge.pushRouteStack((_event, pagePath, clearsHistory) => {
    if (pagePath) routes.push(pagePath, clearsHistory === true);
    tellShown();
  });
  bridge.switchTab((_event, pagePath) => routes.switchTab(pagePath));
  bridge.navigateBack((_event, how) => {
    // A missing or unreadable `delta` becomes NaN, which is not above 0, and so means one page.
    // 2.7 goes back two pages, 0.5 and -3 one.
    const delta = Math.floor(Number(fields(how).delta));
    routes.back(delta > 0 ? delta : 1);
  });
  bridge.setNavigationBarTitle((_event, bar) => {
    const { title, textStyle } = fields(bar);
    const text = words(title);
    if (text !== undefined) titleBar.setTitle(text);
    // Unlike the title, a missing colour is not left as it was: it returns to the default.
    titleBar.setColour(words(textStyle));
  });
  bridge.setBackgroundColor((_event, bar) =>
    titleBar.setBackground(words(fields(bar).backgroundColor)),
  );

  bridge.showLoading((_event, title) => loading.show(title));
  bridge.hideLoading(() => loading.hide());
  bridge.showToast((_event, toast) => showToast(toast));
  bridge.showAlert((_event, alert) => panels.show(alertPanel(alert, bridge.closeAlert)));
  bridge.showPrompt((_event, prompt) => panels.show(promptPanel(prompt, bridge.closePrompt)));
  bridge.showActionSheet((_event, sheet) =>
    panels.show(sheetPanel(sheet, bridge.closeActionSheet)),
  );
  bridge.showImgModal((_event, modal) =>
    panels.show(imagesPanel(modal, app.address, bridge.closeImgModal, bridge.viewLargeImage)),
  );
  bridge.showFeedback((_event, image, appName) => panels.show(feedbackPanel(image, appName)));
  bridge.showErrPanel((_event, text) => {
    loading.hide();
    panels.show(errorPanel(text));
  });
}
