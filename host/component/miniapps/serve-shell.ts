import { ipcMain, type WebContents } from 'electron';
import { text } from '../util/read';
import { requestChannel, type ShellNews, shellNews } from './channels';
import type { MiniApp } from './mini-app';

/** What each news of the shell page does. Its dialogs can only be answered once there were any. */
const actions: Record<keyof ShellNews, (app: MiniApp, ...values: unknown[]) => unknown> = {
  appMinimize: (app) => app.minimize(),
  getFeedbackAndShow: (app) => app.getFeedbackAndShow(),
  appReload: (app) => app.restart(),
  openDevServer: (app) => app.openDevServer(),
  openDevTools: (app) => app.openDevTools(),
  closeAlert: (app, ...values) => app.closeAlert?.(...values),
  closePrompt: (app, ...values) => app.closePrompt?.(...values),
  closeActionSheet: (app, ...values) => app.closeActionSheet?.(...values),
  closeImgModal: (app, ...values) => app.closeImgModal?.(...values),
  viewLargeImage: (app, image) => app.viewImage(text(image)),
  pageRoute2Main: (app, pagePath) => app.pageRoute2Main(text(pagePath)),
};

/** Hears the windows of all mini-apps; other pages get nothing from it. */
export function serveShell(appOf: (page: WebContents) => MiniApp | undefined): void {
  for (const name of shellNews) {
    ipcMain.on(name, async ({ sender }, ...values: unknown[]) => {
      const app = appOf(sender);
      try {
        if (app) await actions[name](app, ...values);
      } catch (error) {
        app?.log(error);
      }
    });
  }
  ipcMain.on(requestChannel, (event, message: unknown) => {
    // The page stands still until there is an answer, so there always is one.
    let answer = 'false';
    try {
      answer = JSON.stringify(appOf(event.sender)?.onPostMessage(text(message)) ?? false);
    } finally {
      event.returnValue = answer;
    }
  });
}
