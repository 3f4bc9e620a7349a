import { local as storage } from '../../../shared/storage';
import type { AppBridge, Group } from '../types';
import { notification } from './notification';

const local: Group = {
  getLang: () => ({ lang: storage.get('Language', true) }),
};

/** The client's dialogs, toasts and notices, and its language. */
export const device = (app: AppBridge) => ({ notification: notification(app), local });
