/*
 * Changes the state of AppsStore and fills it from the server's answer. loadAppList runs read
 * through overdue.ask, and read hands the two lists to replaceAppsMap and replaceSortsArr, which
 * drop entries they can't use. The pinned ids come from local storage when the actions are
 * created; only addStickAppId writes them back.
 */
import { action } from 'mobx';
import { isResSuccess } from '../../shared/answers/answer';
import { overdue } from '../../shared/answers/overdue';
import { tellAppHosts } from '../../shared/apps/app-hosts';
import { getText } from '../../shared/lang';
import { mainIo } from '../../shared/page';
import { local } from '../../shared/page/storage';
import { list, type Rec, record, text } from '../../shared/values/read';
import type { AppsStore, Category, WorkbenchApp } from './state';

const PINNED = 'WORKBENCH_STICK_APP_IDS';
/** The server's own choice of apps: here users choose theirs. */
const SERVERS_CHOICE = '常用';

/**
 * Numbers become texts, so that ids compare equal however the server sends them: [3, '2'] gives
 * ['3', '2']. Empty texts are dropped.
 */
const textsOf = (values: unknown): string[] => list(values).flatMap((one) => text(one) || []);

/**
 * Returns a list so that flatMap drops an entry without an id. Other missing fields become empty
 * texts: { app_id: '3' } gets the name ''.
 */
function appOf(value: unknown): WorkbenchApp[] {
  const { app_id, name, logo_url, home_url, type, extend_type } = record(value);
  const id = text(app_id);
  if (!id) return [];
  const fields = { name, logo_url, home_url, type, extend_type };
  const texts = Object.entries(fields).map(([key, field]) => [key, text(field) ?? '']);
  return [{ app_id: id, ...Object.fromEntries(texts) }];
}

function categoryOf(value: unknown): Category[] {
  const { name, apps } = record(value);
  const category = { name: text(name) ?? '', apps: textsOf(apps) };
  return category.name === SERVERS_CHOICE || category.apps.length === 0 ? [] : [category];
}

/** Why the apps couldn't be loaded; empty when they were. */
function faultOf({ err_code, err_msg }: Rec): string {
  // A missing or empty code must become NaN, as Number('') would be 0 and pass for success. NaN is
  // neither 0 nor below it, so such an answer ends at the last line.
  const code = Number(text(err_code) || Number.NaN);
  if (code === 0) return '';
  // Without an answer of the server, there is no reason in the user's language.
  if (code < 0) return getText('error.netError', '网络连接异常');
  return text(err_msg) || getText('error.serverFault', '未知的服务端异常');
}

export function appsActions(state: AppsStore) {
  const initStickAppIds = action(
    '从离线存储读取并初始化常用应用ID数组',
    (ids: readonly string[]): void => {
      state.stickAppIds = ids;
    },
  );

  // Both ways assign a new array, as the ids are readonly. Pushing doesn't check for duplicates;
  // removing an unknown id leaves the list as it was.
  const addStickAppId = action(
    '添加常用应用ID',
    (id: string, mode: 'push' | 'remove' = 'push'): void => {
      const at = state.stickAppIds.indexOf(id);
      if (mode === 'push') state.stickAppIds = [...state.stickAppIds, id];
      else if (at >= 0) state.stickAppIds = state.stickAppIds.toSpliced(at, 1);
      // Writes the whole list. Ids that a load has filtered out of the state therefore leave the
      // storage with the next pin or unpin, not with the load itself.
      local.set(PINNED, state.stickAppIds);
    },
  );

  const setLoading = action('设置加载状态', (isLoading = false): void => {
    state.isLoading = isLoading;
  });

  const setErrMsg = action('设置异常信息', (errMsg = ''): void => {
    state.errMsg = errMsg;
  });

  // The map is replaced first, because the pinned ids are then measured against the new one.
  const replaceAppsMap = action('设置以app_id为索引的应用Map数据', (apps: unknown): void => {
    state.appsMap.replace(
      list(apps)
        .flatMap(appOf)
        .map((app) => [app.app_id, app]),
    );
    tellAppHosts([...state.appsMap.values()].map(({ home_url }) => home_url));
    // An answer without a list says nothing of the apps: the pinned ones stay.
    if (apps) initStickAppIds(state.stickAppIds.filter((id) => state.appsMap.has(id)));
  });

  const replaceSortsArr = action('设置分类列表数据', (categories: unknown): void => {
    state.sortsArr = list(categories).flatMap(categoryOf);
  });

  // Has to run before the first load, which filters these ids.
  initStickAppIds(textsOf(local.get(PINNED)));

  /** The apps that are known stay when the server can't be reached. */
  async function read(): Promise<Rec> {
    const answer = record(await mainIo()?.workbench.GoGetAppListV2());
    // Taken before the map is replaced, so it tells whether apps were there before this answer.
    const isKnown = state.appsMap.size > 0;
    setErrMsg(isKnown ? '' : faultOf(answer));
    // With apps known, a failed answer changes neither list. A successful one without datas goes
    // on and empties both, while the pinned ids stay.
    if (isKnown && !isResSuccess(answer)) return answer;
    const { app_list, item_sort } = record(answer.datas);
    replaceAppsMap(app_list);
    replaceSortsArr(item_sort);
    return answer;
  }

  return {
    initStickAppIds,
    addStickAppId,
    delStickAppId: action('移除常用应用ID', (id: string): void => addStickAppId(id, 'remove')),
    setLoading,
    setErrMsg,
    replaceAppsMap,
    replaceSortsArr,

    // The promise carries no result: callers find the outcome in isLoading, errMsg and the lists.
    async loadAppList(): Promise<void> {
      setLoading(true);
      await overdue.ask('workbench apps', read);
      setLoading(false);
    },
  };
}

export type AppsAction = ReturnType<typeof appsActions>;
