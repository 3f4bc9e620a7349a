/*
 * Keeps the records of apps by id, and carries their name and picture over to the conversation
 * with the same id. getAppInfo looks into the state first and asks the server through
 * getAppInfoBase if there is nothing, or if it is forced to. A good answer goes to `take`, which
 * is where state and conversation change; a lost one is noted in `unanswered`, whose callback asks
 * again. A snapshot keeps the records in the page database, without the addresses of pictures.
 */
import { omit } from 'lodash-es';
import { action } from 'mobx';
import { isLost, isResSuccess } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { missing } from '../../../shared/answers/missing';
import { sharedRequests } from '../../../shared/answers/shared-requests';
import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { recordSnapshot } from '../../../shared/page-db/records';
import { appInfoFormat } from '../../../shared/records';
import { getCurrTs } from '../../../shared/shared-utils';
import { type Rec, record } from '../../../shared/values/read';
import { io } from '../io';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import type { AppInfo } from './state';

/** Addresses of pictures run out. */
const kept = ({ url: _, reqTs: __, ...app }: AppInfo): AppInfo => app;

/** The answer for an app that the server doesn't have. */
interface NoApp {
  /**
   * Declared so that callers can read `name` on either kind of result without a type check first.
   */
  name?: undefined;
  err_code?: unknown;
  err_msg?: unknown;
}

/** What is known of the apps that talk to the user. */
export function appActions(
  { app: state, session }: Pick<States, 'app' | 'session'>,
  sessions: SessionRecords,
) {
  const snapshot = recordSnapshot(state.appInfo, {
    prefix: 'app_info_',
    delay: pageDatabase().appStoreSetDelay,
    model: omit(appInfoFormat({}), ['channel_apps', 'channel_config', 'menuConfig']),
    kept,
  });
  const answers = new Latest(() => loginText('uid'));

  const init = action('数据初始化', (): void => {
    state.appInfo.clear();
    void snapshot.restart();
  });

  // The app is stored even if there is no conversation with it; only the rest depends on one.
  const take = action((app: AppInfo): void => {
    state.appInfo.set(app.id, app);
    const known = session.sessionInfo.get(app.id);
    const { name: title = '', avatar = '', url: avatarUrl = '' } = app;
    if (!known) return;
    // Without a difference the conversation is left alone. Otherwise each repeated answer would
    // raise sortWeight by one.
    if (known.title === title && known.avatar === avatar && known.avatarUrl === avatarUrl) return;
    sessions.mergeSesInfo(app.id, {
      title,
      avatar,
      avatarUrl,
      sortWeight: known.sortWeight + 1,
    });
  });

  const getAppInfoBase = sharedRequests(async (id: string): Promise<AppInfo | NoApp> => {
    // Taken before the request and asked after it. If the answer no longer counts by then, the
    // caller still gets the app, but the state stays as it is.
    const counts = answers.join();
    const answer: Rec = await io().application.GoGetInfo({ id });
    // `unanswered` is declared further down, which works because this body runs only when a
    // request is made, after both constants are set.
    if (isLost(answer)) unanswered.add(id);
    else unanswered.drop(id);
    const app = { ...appInfoFormat(record(answer.datas)), reqTs: getCurrTs() };
    // An answer without an app id is treated like a failed one: nothing is stored, and the caller
    // gets the server's error fields with `name` undefined.
    if (!isResSuccess(answer) || !app.id) return { ...record(answer.res), name: undefined };
    if (counts()) take(app);
    return app;
  });

  const unanswered = missing('apps', async (ids) => {
    await Promise.all(ids.map((id) => getAppInfoBase(id)));
    // getAppInfoBase has added or dropped each id by now, so what is left are those whose request
    // was lost again.
    return ids.filter((id) => unanswered.has(id));
  });

  return {
    init,
    destroy: init,
    idxDbReady: () => snapshot.ready(),
    getAppInfoBase,
    getAppInfo: action(
      '获取应用消息',
      async (id: string, force = false): Promise<AppInfo | NoApp> =>
        (force ? undefined : state.appInfo.get(id)) ?? getAppInfoBase(id),
    ),
  };
}

export type AppActions = ReturnType<typeof appActions>;
