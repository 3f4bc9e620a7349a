import { fields, text, texts } from '../../util/read';
import type { AlertOptions } from '../channels';
import type { DialogResolvers, RunningMiniApp } from '../running';
import { labels, pickNumbers, pickTexts } from './arguments';
import type { Handler, Handlers } from './handler';

/**
 * Waits for the button that closes a dialog. The shell page has one dialog of a kind, so a new one takes
 * the place of the last, whose call fails.
 */
function answered(
  app: RunningMiniApp,
  closer: keyof DialogResolvers,
  read: (button: unknown, value: unknown) => object | undefined,
  failure: string,
): Promise<object> {
  app[closer]?.();
  return new Promise((resolve, reject) => {
    app[closer] = (button, value) => {
      const answer = read(button, value);
      if (answer) resolve(answer);
      else reject(new Error(failure));
    };
  });
}

const isButton = (index: unknown) => index === 0 || index === 1;

export function showAlert(app: RunningMiniApp, options: AlertOptions): Promise<object> {
  app.sendToWeb('showAlert', options);
  const read = (button: unknown) =>
    isButton(button) ? { cancel: button === 1, confirm: button === 0 } : undefined;
  return answered(app, 'closeAlert', read, 'buttonIndex error');
}

const alert: Handler = (data, app) =>
  showAlert(
    app,
    pickTexts(data, 'title', 'message', 'content', 'buttonName', 'confirmText', 'cancelText'),
  );

export const dialogs: Handlers = {
  'device.notification.alert': alert,
  'device.notification.showModal': alert,

  'device.notification.showToast'(data, app) {
    const times = pickNumbers(data, 'duration', 'delay');
    app.sendToWeb('showToast', { ...pickTexts(data, 'icon', 'title'), ...times });
    return true;
  },

  'device.notification.modal'(data, app) {
    const { images, buttonLabels } = fields(data);
    app.sendToWeb('showImgModal', {
      ...pickTexts(data, 'title', 'content'),
      images: texts(images),
      buttonLabels: labels(buttonLabels),
    });
    const read = (buttonIndex: unknown) => (isButton(buttonIndex) ? { buttonIndex } : undefined);
    return answered(app, 'closeImgModal', read, 'index error');
  },

  'device.notification.prompt'(data, app) {
    app.sendToWeb('showPrompt', {
      ...pickTexts(data, 'title', 'message'),
      ...pickNumbers(data, 'maxLength'),
      buttonLabels: labels(fields(data).buttonLabels),
    });
    const read = (buttonIndex: unknown, value: unknown) =>
      isButton(buttonIndex) ? { buttonIndex, value: text(value) } : undefined;
    return answered(app, 'closePrompt', read, 'index error');
  },

  'device.notification.showActionSheet'(data, app) {
    app.sendToWeb('showActionSheet', {
      ...pickTexts(data, 'title', 'cancelButton', 'itemColor'),
      itemList: labels(fields(data).itemList),
    });
    const read = (tapIndex: unknown) =>
      typeof tapIndex === 'number' && tapIndex >= 0 ? { tapIndex } : undefined;
    return answered(app, 'closeActionSheet', read, 'user cancel');
  },

  'device.notification.showLoading'(data, app) {
    app.sendToWeb('showLoading', pickTexts(data, 'title').title);
    return true;
  },

  'device.notification.hideLoading'(_data, app) {
    app.sendToWeb('hideLoading');
    return true;
  },
};
