import { useState } from 'react';
import { handsFree } from '../../shared/answers/free-hands';
import { choosePlace } from '../../shared/answers/here';
import { getText } from '../../shared/lang';
import { addUrlQuery, getParam } from '../../shared/values/address';
import type { Rec } from '../../shared/values/read';
import { signedAddress, warn } from '../signed-address';

/** What the apps panel wants opened. */
export interface AppToOpen {
  app_id: string;
  name: string;
  /** Without the sign-on. */
  url: string;
  logo_url: string;
  cannotOpenInBroswer?: boolean;
}

export interface AppTab extends AppToOpen {
  signedUrl: string;
}

export const APPS = 'default';

/** Some apps ask for a window of their own by their address. */
function wantsWindow(address: string): boolean {
  const { target, open_window } = getParam(address, true);
  return target === 'new' && open_window === 'local';
}

/** The tabs beside the first one, which holds the apps themselves. */
export function useTabs() {
  const [{ tabs, current }, set] = useState<{ tabs: readonly AppTab[]; current: string }>({
    tabs: [],
    current: APPS,
  });

  return {
    tabs,
    current,
    select(key: string): void {
      choosePlace();
      set((before) => ({ ...before, current: key }));
    },

    async openInTab(app: AppToOpen): Promise<void> {
      choosePlace();
      const isWanted = handsFree();
      const signedUrl = await signedAddress(app.app_id, app.url, isWanted);
      if (!signedUrl || !isWanted()) return;
      if (wantsWindow(signedUrl)) {
        window.open(signedUrl, '_blank', 'noopener');
        return;
      }
      set((before) => {
        const isOpen = before.tabs.some(({ app_id }) => app_id === app.app_id);
        const all = isOpen ? before.tabs : [...before.tabs, { ...app, signedUrl }];
        return { tabs: all, current: app.app_id };
      });
    },

    /** Starts an app anew with what it has left for itself. Its address has a new sign-on then. */
    async restart({ app_id, url }: AppTab, params: Rec): Promise<void> {
      const own = Object.keys(params).length > 0 ? addUrlQuery(params, url) : url;
      const signedUrl = await signedAddress(app_id, own);
      if (!signedUrl) return;
      set((before) => ({
        ...before,
        tabs: before.tabs.map((tab) => (tab.app_id === app_id ? { ...tab, signedUrl } : tab)),
      }));
    },

    close: (key: string) =>
      set((before) => {
        const at = before.tabs.findIndex(({ app_id }) => app_id === key);
        const left = before.tabs[at - 1]?.app_id ?? APPS;
        return {
          tabs: before.tabs.filter(({ app_id }) => app_id !== key),
          current: before.current === key ? left : before.current,
        };
      }),

    async openInBroswer({ app_id, url, cannotOpenInBroswer }: AppTab): Promise<void> {
      if (cannotOpenInBroswer) {
        warn(getText('workbench.noBrowser', '该应用暂不支持在外部浏览器打开。'));
        return;
      }
      const isWanted = handsFree();
      const address = await signedAddress(app_id, url, isWanted);
      if (address && isWanted()) window.open(address, '_blank', 'noopener');
    },
  };
}
