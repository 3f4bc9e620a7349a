import { fields, text } from '../../util/read';
import type { DialogResolvers, RunningMiniApp } from '../running';
import { type Handler, type Handlers, passesOn } from './handler';

interface Dialog {
  order: 'showAlert' | 'showImgModal' | 'showPrompt' | 'showActionSheet';
  closer: keyof DialogResolvers;
  /** The answer that the app gets for a button; undefined if there is no such button. */
  read(button: unknown, value: unknown): object | undefined;
  failure: string;
}

const isButton = (index: unknown) => index === 0 || index === 1;

const alert: Dialog = {
  order: 'showAlert',
  closer: 'closeAlert',
  read: (button) =>
    isButton(button) ? { cancel: button === 1, confirm: button === 0 } : undefined,
  failure: 'buttonIndex error',
};

const imageModal: Dialog = {
  order: 'showImgModal',
  closer: 'closeImgModal',
  read: (buttonIndex) => (isButton(buttonIndex) ? { buttonIndex } : undefined),
  failure: 'index error',
};

const prompt: Dialog = {
  order: 'showPrompt',
  closer: 'closePrompt',
  read: (buttonIndex, value) =>
    isButton(buttonIndex) ? { buttonIndex, value: text(value) } : undefined,
  failure: 'index error',
};

const actionSheet: Dialog = {
  order: 'showActionSheet',
  closer: 'closeActionSheet',
  read: (tapIndex) => (typeof tapIndex === 'number' && tapIndex >= 0 ? { tapIndex } : undefined),
  failure: 'user cancel',
};

/**
 * Waits for the button that closes a dialog. The shell page has one dialog of a kind, so a new one takes
 * the place of the last, whose call fails.
 */
function show(
  { order, closer, read, failure }: Dialog,
  options: unknown,
  app: RunningMiniApp,
): Promise<object> {
  app[closer]?.();
  return new Promise((resolve, reject) => {
    app[closer] = (...values) => {
      const answer = read(values[0], values[1]);
      if (answer) resolve(answer);
      else reject(new Error(failure));
    };
    app.sendToWeb(order, options);
  });
}

const shows =
  (dialog: Dialog): Handler =>
  (options, app) =>
    show(dialog, options, app);

/** Shows a message without waiting until the user has closed it. */
export function notify(message: string, app: RunningMiniApp): void {
  show(alert, { message }, app).catch(() => undefined);
}

export const dialogs: Handlers = {
  'device.notification.alert': shows(alert),
  'device.notification.showModal': shows(alert),
  'device.notification.showToast': passesOn('showToast'),
  'device.notification.modal': shows(imageModal),
  'device.notification.prompt': shows(prompt),
  'device.notification.showActionSheet': shows(actionSheet),

  'device.notification.showLoading'(data, app) {
    app.sendToWeb('showLoading', fields(data).title);
    return true;
  },

  'device.notification.hideLoading'(_data, app) {
    app.sendToWeb('hideLoading');
    return true;
  },
};
