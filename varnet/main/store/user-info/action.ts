import { debounce } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { pageDatabase } from '../../../shared/page-db';
import { userInfoFormat } from '../../../shared/records';
import { isResSuccess } from '../../../shared/request-tip';
import { checkRefreshToken, getCurrTs } from '../../../shared/shared-utils';
import type { Alias, UserRecord } from '../../../shared/types';
import { io } from '../../io';
import type { LoginInfoState } from '../login-info/state';
import type { MainInfoState } from '../main-info';
import { Batch } from './batch';
import { replacingFields, snapshotOf } from './merge';
import { mirrorToSession } from './session-mirror';
import type { UserInfoState, WorkInfo } from './state';

declare global {
  interface Window {
    /** The composer's editor. */
    _msgInputCom?: { inputting?: boolean };
    _wvq_idx_db_ts_log?: unknown;
  }
}

type Rec = Record<string, unknown>;
type User = Partial<UserRecord> & { reqTs?: number };

interface UserLookup extends Rec {
  res?: { err_code?: string; err_msg?: string };
  users: Rec[];
  formatData?: User;
}

const USER_DELAY = 300;
const FIELDS_DELAY = 800;
const FIELDS_FRESH_MS = 120_000;
const LOOKUP_SHARED_MS = 60_000;

const listOf = (value: unknown): Rec[] => (Array.isArray(value) ? value : []);
const textOf = (value: unknown): string => String(value ?? '');

/** Finds people and keeps what it found. */
export class UserInfoAction {
  readonly state: UserInfoState;
  readonly loginInfoState: LoginInfoState;
  readonly mainInfoState: MainInfoState;

  /** One batch for each scene and mode, since the server answers each with other fields. */
  readonly #users = new Map<string, Batch<Rec>>();
  readonly #avatars = new Batch<Rec>(USER_DELAY, (fids) => io.user.GoGetUserAvatarUrls({ fids }));
  readonly #fields = new Batch<Rec>(FIELDS_DELAY, (uids) =>
    io.user.GoQueryUserFields({ uids, fields: ['ws', 'dept_name'] }),
  );
  readonly #pendingAvatars = new Map<string, Promise<string>>();
  readonly #lookups = new Map<string, Promise<User | undefined>>();
  #snapshotRead: Promise<void> | undefined;

  constructor(state: UserInfoState, loginInfo: LoginInfoState, mainInfo: MainInfoState) {
    this.state = state;
    this.loginInfoState = loginInfo;
    this.mainInfoState = mainInfo;
    this.init();
    window.__zxMainAlias__ = state.aliasInfo;
  }

  readonly init = action('数据初始化', (): void => {
    this.state.userInfo.clear();
    this.state.aliasInfo.clear();
    this.state.workInfo.clear();
    this.#lookups.clear();
    this.#snapshotRead = undefined;
    void this.getIdxDbUserData();
  });

  getIdxDbUserData = (): Promise<void> | undefined => {
    const uid = this.#uid();
    if (!this.mainInfoState.locaIdxDb || !uid) return undefined;
    this.#snapshotRead = this.#readSnapshot(uid);
    return this.#snapshotRead;
  };

  setIdxDbUserData = debounce(async (): Promise<void> => {
    const uid = this.#uid();
    if (!this.mainInfoState.locaIdxDb || !uid || window._msgInputCom?.inputting) return;
    await this.idxDbReady();
    const { userInfo } = this.state;
    if (userInfo.size === 0 || uid !== this.#uid()) return;
    const isTimed = Boolean(window._wvq_idx_db_ts_log);
    if (isTimed) console.time('[耗时统计] UserInfo 处理');
    const data = Object.fromEntries([...userInfo].map(([id, user]) => [id, snapshotOf(user)]));
    if (isTimed) {
      console.timeEnd('[耗时统计] UserInfo 处理');
      console.time('[耗时统计] UserInfo Save');
    }
    await pageDatabase().setAnyStore(`user_info_${uid}`, data);
    if (isTimed) console.timeEnd('[耗时统计] UserInfo Save');
  }, pageDatabase().usStoreSetDelay);

  idxDbReady = async (): Promise<void> => {
    if (!this.mainInfoState.locaIdxDb) return;
    await (this.#snapshotRead ?? this.getIdxDbUserData());
  };

  readonly add = action('添加用户信息', (entry: { uid?: string; key?: string; data: User }) =>
    this.update(entry),
  );

  readonly get = action('获取用户信息', (uid: string) => this.state.userInfo.get(uid));

  readonly update = action(
    '更新数据',
    ({ uid, key, data }: { uid?: string; key?: string; data: User }): void => {
      const id = uid || key;
      if (!id) return;
      const known = this.state.userInfo.get(id);
      if (known) Object.assign(known, replacingFields(data));
      else this.state.userInfo.set(id, { ...data, uid: id });
      void this.setIdxDbUserData();
    },
  );

  readonly getUserData = action(
    '获取用户信息，优先使用本地数据，并尝试合并短时间高频请求',
    async (uid: string, sceneName?: string, mode?: string): Promise<User | undefined> => {
      const known = this.state.userInfo.get(uid);
      if (known) return known;
      const key = `${uid} ${sceneName ?? ''}`;
      const lookup = this.#lookups.get(key) ?? this.#lookUp(uid, key, sceneName, mode);
      this.#lookups.set(key, lookup);
      return lookup;
    },
  );

  readonly getUserInfo = action(
    '获取用户信息',
    async (uids: string[], sceneName?: string, mode?: string): Promise<UserLookup> => {
      const answer: Rec = await this.#userBatch(sceneName, mode).add(uids);
      if (!isResSuccess(answer)) return { ...answer, users: [] };
      const users = listOf(answer.users).filter(({ uid }) => uids.includes(textOf(uid)));
      for (const user of users) {
        if (Number(user.label) === 1 && Number(user.is_one_company) === 0)
          user.is_one_company = '1';
      }
      if (sceneName) return { ...answer, users };
      for (const user of users) this.#store(user);
      const [only] = uids;
      const isSingle = uids.length === 1 && only !== undefined;
      return { ...answer, users, ...(isSingle && { formatData: this.state.userInfo.get(only) }) };
    },
  );

  readonly updateCustomUserInfo = action('更新用户信息', (data: Rec) =>
    io.user.GoUpCustomUserinfo(data),
  );

  readonly uploadAvatar = action('上传用户头像', async (file: File) => {
    const answer: Rec = await io.user.GoUploadAvatar({ file });
    const { fid, url } = answer as { fid?: string; url?: string };
    if (fid && url) {
      runInAction(() => {
        const { loginInfo } = this.loginInfoState;
        loginInfo.set('avatarId', fid);
        loginInfo.set('avatarUrl', url);
        this.update({ uid: this.#uid(), data: { avatar: fid, avatarId: fid, avatarUrl: url } });
      });
    }
    return answer;
  });

  readonly setAlias = action(
    '设置别名',
    async (data: Alias & { ptg: string; type: number }): Promise<Rec> => {
      const answer: Rec = await io.user.GoSetAlias({ ...data });
      if (answer.err_code === '0') this.updateAlias(data.ptg, data);
      return answer;
    },
  );

  readonly getAlias = action('获取别名设置', async (data?: Rec): Promise<Rec> => {
    const answer: Rec = await io.user.GoGetAlias(data);
    if (answer.err_code !== '0') return answer;
    runInAction(() => {
      for (const { ptg, alias, description } of listOf(answer.datas)) {
        this.updateAlias(textOf(ptg), { alias: textOf(alias), description: textOf(description) });
      }
    });
    return answer;
  });

  readonly updateAlias = action('设置别名本地缓存', (id: unknown, alias: Alias): void => {
    if (!id) return;
    const { alias: name, description } = alias;
    this.state.aliasInfo.set(String(id), { alias: name, description });
  });

  readonly _wsUpdate = action(
    '更新最新的工作状态的内存值',
    <Answer extends Rec>(answer: Answer) => {
      const { val } = (answer.datas ?? {}) as { val?: unknown };
      const uid = this.#uid();
      const known = this.state.workInfo.get(uid);
      this.state.workInfo.set(uid, { dn: '', ...known, ws: textOf(val), _ts: Date.now() });
      return answer;
    },
  );

  addWorkState = async (data: Rec): Promise<Rec> =>
    this._wsUpdate(await io.user.GoAddWorkState(data));

  delWorkState = (data: Rec): Promise<Rec> => io.user.GoDelWorkState(data);

  setWorkState = async (data: Rec): Promise<Rec> =>
    this._wsUpdate(await io.user.GoSetWorkState(data));

  getWorkState = (): Promise<Rec> => io.user.GoGetWorkState();

  applyMobileNumber = (data: Rec): Promise<Rec> => io.user.GoApplyMobileNumber(data);

  sendAuditLog = (data: Rec): Promise<Rec> => io.user.GoSendAuditLog(data);

  batchQueryUserFields = async (uids: string[] = []): Promise<Record<string, WorkInfo>> => {
    const { reqUids, userWSS } = this.syncQueryUserFields(uids);
    if (reqUids.length === 0) return userWSS;
    await this.queryUserFields(reqUids);
    return { ...userWSS, ...this.syncQueryUserFields(reqUids).userWSS };
  };

  syncQueryUserFields = (uids: string[]) => {
    const reqUids: string[] = [];
    const userWSS: Record<string, WorkInfo> = {};
    for (const uid of uids) {
      const known = this.state.workInfo.get(uid);
      if (known) userWSS[uid] = known;
      if (Date.now() - (known?._ts ?? 0) > FIELDS_FRESH_MS) reqUids.push(uid);
    }
    return { reqUids, userWSS };
  };

  readonly queryUserFields = action(
    '批量查询工作状态和所在部门',
    async (uids: string[]): Promise<void> => {
      if (uids.length === 0) return;
      const answer = await this.#fields.add(uids);
      checkRefreshToken(answer);
      const _ts = Date.now();
      const entries = new Map<string, WorkInfo>(uids.map((uid) => [uid, { ws: '', dn: '', _ts }]));
      for (const { uid, ws, dept_name } of listOf((answer.datas as Rec | undefined)?.list)) {
        entries.set(textOf(uid), { ws: textOf(ws), dn: textOf(dept_name), _ts });
      }
      runInAction(() => {
        for (const [uid, entry] of entries) this.state.workInfo.set(uid, entry);
      });
    },
  );

  readonly getUserLogo = action(
    '获取用户头像',
    async ({ fuid, fid }: { fuid: string; fid: string }): Promise<{ url: string }> => {
      const known = this.state.avatarInfo.get(fid);
      if (known) return { url: known.url };
      const url = this.state.userInfo.get(fuid)?.avatarUrl || (await this.#avatarUrl(fid));
      if (url) this.setAvatar({ key: fid, data: { id: fuid, url } });
      return { url };
    },
  );

  readonly setAvatar = action(
    '存储用户头像',
    ({ key, data }: { key: string; data: { id: string; url: string } }) => {
      this.state.avatarInfo.set(key, data);
    },
  );

  readonly getUserStatus = action('获取用户在线状态', (uids: string[]) =>
    io.user.GoGetUserStatus({ uids }),
  );

  readonly setUserStatus = action('设置当前登录用户在线状态', (status: number) =>
    io.user.GoSetUserStatus({ status }),
  );

  readonly destroy = action('销毁', (): void => this.init());

  #uid(): string {
    return textOf(this.loginInfoState.loginInfo.get('uid'));
  }

  async #readSnapshot(uid: string): Promise<void> {
    const answer = await pageDatabase().getAnyStore<Record<string, User>>(`user_info_${uid}`);
    const users = 'result' in answer ? answer.result?.data : undefined;
    if (!users || uid !== this.#uid()) return;
    runInAction(() => {
      for (const [id, user] of Object.entries(users)) this.state.userInfo.set(id, user);
    });
  }

  #userBatch(sceneName?: string, mode?: string): Batch<Rec> {
    const key = `${sceneName ?? ''} ${mode ?? ''}`;
    const known = this.#users.get(key);
    if (known) return known;
    const if_dept_list = mode === 'single_ses' ? '1' : '0';
    const batch = new Batch<Rec>(USER_DELAY, (uids) =>
      io.user.GoGetUserInfo({ sceneName, uids, if_dept_list }),
    );
    this.#users.set(key, batch);
    return batch;
  }

  #store(user: Rec): void {
    const uid = textOf(user.uid);
    const record: User = { ...userInfoFormat(user), reqTs: getCurrTs() };
    this.update({ uid, data: record });
    mirrorToSession(uid, record);
    if (uid !== this.#uid()) return;
    const { loginInfo } = this.loginInfoState;
    runInAction(() => {
      if (user.cid) loginInfo.set('cid', user.cid);
      if (user.avatar) loginInfo.set('avatarId', user.avatar);
      if (user.avatar_url) loginInfo.set('avatarUrl', user.avatar_url);
    });
  }

  /** Shared by all who ask for the same person in the same scene, until a minute after its answer. */
  async #lookUp(
    uid: string,
    key: string,
    scene?: string,
    mode?: string,
  ): Promise<User | undefined> {
    const answer = await this.getUserInfo([uid], scene, mode);
    const [first] = answer.users;
    const user = answer.formatData ?? (first && userInfoFormat(first));
    if (isResSuccess(answer)) setTimeout(() => this.#lookups.delete(key), LOOKUP_SHARED_MS);
    else this.#lookups.delete(key);
    return user;
  }

  #avatarUrl(fid: string): Promise<string> {
    const pending = this.#pendingAvatars.get(fid);
    if (pending) return pending;
    const url = this.#avatars.add([fid]).then((answer) => {
      this.#pendingAvatars.delete(fid);
      return textOf((answer.datas as Rec | undefined)?.[fid]);
    });
    this.#pendingAvatars.set(fid, url);
    return url;
  }
}
