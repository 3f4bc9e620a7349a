import { action } from 'mobx';
import { mainAction } from '../../../shared/page';
import { local } from '../../../shared/page/storage';
import type { MessageBody } from '../../../shared/types';
import { getUuid } from '../../../shared/values/uuid';
import type { AdditionalState, SideIframe } from './state';

const KEPT_AFTER_CLOSING_MS = 300_000;

export type HandedMessage = Pick<MessageBody, 'dt' | 'r' | 'u'>;

/** The web page beside the messages, and what the quick-action app there is to work on. */
export function sidePanel(state: AdditionalState) {
  const handed = new Map<string, readonly HandedMessage[]>();

  const setSideIframe = action('设置侧边打开的H5APP', (fields: Partial<SideIframe> = {}): void => {
    if (fields.visible === false) setTimeout(() => handed.clear(), KEPT_AFTER_CLOSING_MS);
    else if (!mainAction()?.mainInfo.currNavIsMsg()) mainAction()?.mainInfo.setCurrent2Msg();
    state.sideIframe = { ...state.sideIframe, ...fields, hide: fields.hide ?? false };
  });

  return {
    /** Forgets everything, since the next user may not see it. */
    init: action('初始化', (): void => {
      handed.clear();
      state.sideIframe = { visible: false, url: '' };
    }),
    setSideIframe,

    openQuickH5App(messages: readonly HandedMessage[]): void {
      const key = getUuid();
      handed.set(key, messages);
      setSideIframe({
        visible: true,
        url: `${local.getServerIp()}/fed/robot/#/applist?message_key=${key}`,
      });
    },

    /** The app asks with the key from its address. */
    getBlockActionSourceDetail: (key: string): readonly HandedMessage[] | undefined =>
      handed.get(key),
  };
}

export type SidePanel = ReturnType<typeof sidePanel>;
