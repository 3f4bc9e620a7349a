import { local as storage } from '../../../shared/page/storage';
import { type AppBridge, anyone, type Group } from '../types';
import { notification } from './notification';

const local: Group = {
  getLang: anyone(() => ({ lang: storage.get('Language', true) })),
};

/** The client's dialogs, toasts and notices, and its language. */
export const device = (app: AppBridge) => ({ notification: notification(app), local });
