/*
 * Maps the host of a link to the call that carries it out on the bridge or the app SDK. The caller
 * picks the entry by host and hands it the path and the query. Actions that depend on a login or
 * on the conversation list wait for it first, and go straight on when it is already there.
 */
import { once } from 'node:events';
import type { MainLogic } from '../../main-logic';
import type { Query } from '../util/address';

type HostAction = (main: MainLogic, path: string, query: Query) => Promise<unknown>;

const path2bridgeFun: Record<string, 'openZoomFull' | 'createConference'> = {
  '/showZoomVCWithParam': 'openZoomFull',
  '/create_conference': 'createConference',
};

/** What a link does, by its host. */
export const hostActions: Record<string, HostAction> = {
  async umapp(main, _path, query) {
    await needLogin(main);
    await main.bridge.openMiniAppFull(query);
  },

  async conference(main, path, query) {
    const operation = path2bridgeFun[path];
    // Checked before the wait, so an unknown path leaves no listener behind.
    if (!operation) return;
    await needLogin(main);
    await main.bridge[operation](query);
  },

  async message(main, path, query) {
    if (path !== '/open_message') return;
    await needSesList(main);
    // An empty `chatId` falls back to `id`, and an empty or absent type becomes '1'.
    await main.appSdk.toConversation({
      chatId: query.chatId || query.id,
      type: query.type || '1',
      msgId: first(query.message_id),
      account: first(query.account),
      invite_uid: query.invite_uid,
    });
  },

  async h5app(main, path, query) {
    if (path === '/open') await main.appSdk.openH5App(query);
  },

  chat: (main, _path, query) => main.appSdk.navToChat(query),
  contracts: (main, _path, query) => main.appSdk.navToContracts(query),
  vantry: (main, _path, query) => main.appSdk.navToVantry(query),
  dormix: (main, _path, query) => main.appSdk.openDormix(query),
};

/** Waits, however long, for whoever logs in next. */
export async function needLogin(main: MainLogic): Promise<void> {
  // The state is asked first, because `once` would miss an event that has already fired.
  if (!main.bridge.getLoginState()) await once(main.appSdk, 'userLogined');
}

export async function needSesList(main: MainLogic): Promise<void> {
  if (!main.bridge.getSesListState()) await once(main.appSdk, 'sesListReady');
}

/**
 * A repeated name arrives as a list: message_id=9&message_id=10 gives '9'.
 */
function first(value?: string | string[]): string | undefined {
  return Array.isArray(value) ? value[0] : value;
}
