/*
 * Holds what the work state dialog works on and carries its requests to store.action. load() fills
 * the list; edit() and change() keep a draft in editItem, which submit() sends. submit() and
 * remove() bring the answer into the list through #take, which also reports the text to onUpdate.
 * After waiting, these three ask counts() before they touch a field, so an answer that comes after
 * close() leaves the model alone. Refusals are told as a tip, except that a failed load goes into
 * error.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { codeOf, isResSuccess, reasonOf } from '../../shared/answers/answer';
import { Latest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { record } from '../../shared/values/read';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import {
  type AutoSync,
  FOREVER,
  isBuiltIn,
  ONE_DAY,
  readControls,
  readState,
  readStates,
  type WorkState,
  withState,
} from './states';

const tell = (errStatus: 'error' | 'success', errMsg: string): void =>
  requestTip.show({ errStatus, errMsg });

/**
 * The reason follows in brackets, as in 工作状态设置失败(busy).
 */
const withReason = (what: string, answer: unknown): string =>
  `${what}(${reasonOf(answer) || getText('workState.unknown', '未知错误')})`;

/** What the dialog shows, and what it asks of the server. */
export class WorkStates {
  list: readonly WorkState[] = [];
  autoSyncSwitch = false;
  autoSyncCrtls: readonly AutoSync[] = [];
  showAutoSync = false;
  listLoading = true;
  error = '';
  /** A copy of the one that is being written; a new one has no key. */
  editItem: Partial<WorkState> | undefined;
  submitting = false;
  readonly #latest = new Latest();
  readonly #onUpdate: (text: string) => void;

  constructor(onUpdate: (text: string) => void) {
    this.#onUpdate = onUpdate;
    // These three are observed by reference: only assigning a new array or object causes a redraw,
    // so the methods replace them and don't change them in place.
    makeAutoObservable(this, {
      list: observableRef,
      autoSyncCrtls: observableRef,
      editItem: observableRef,
    });
  }

  /** Answers that come later change nothing here. */
  close(): void {
    this.#latest.stop();
  }

  async load(): Promise<void> {
    const counts = this.#latest.join();
    const answer = await store.action.userInfo.getWorkState();
    if (!counts()) return;
    const { ws, autoSyncSwitch, autoSyncCrtls } = record(answer.datas);
    // A MobX action covers an async method only up to its first await, so changes after it need an
    // action of their own.
    runInAction(() => {
      this.listLoading = false;
      this.list = readStates(ws);
      this.autoSyncSwitch = Boolean(autoSyncSwitch);
      this.autoSyncCrtls = readControls(autoSyncCrtls);
      const failed = getText('workState.loadFailed', '请求工作状态数据失败');
      this.error = codeOf(answer) === 0 ? '' : withReason(failed, answer);
    });
  }

  /**
   * The copy keeps the draft apart from the list until the server has taken it. Without a state
   * the editor closes.
   */
  edit(state?: Partial<WorkState>): void {
    this.showAutoSync = false;
    this.editItem = state && { ...state };
  }

  change(fields: Partial<WorkState>): void {
    this.editItem = { ...this.editItem, ...fields };
  }

  openAutoSync(): void {
    this.showAutoSync = true;
  }

  /** Whether it was taken. */
  async submit(): Promise<boolean> {
    const { key, val = '', expiresIn, ...state } = this.editItem ?? {};
    const words = val.trim();
    // The key 'default_1' contains 'default' and so counts as built in. Such a state may have an
    // empty text, and its text isn't sent.
    const builtIn = isBuiltIn({ key, ...state });
    if (!builtIn && !words) {
      tell('error', getText('workState.empty', '自定义工作状态内容不可以为空。'));
      return false;
    }
    // A missing end and 0 both become a day. -1 passes as FOREVER, while -60 from the editor is
    // refused below.
    const expire_in = expiresIn || ONE_DAY;
    if (expire_in !== FOREVER && expire_in < 0) {
      tell('error', getText('workState.past', '不可以设置“持续时间至”已经过去的时间。'));
      return false;
    }
    const { userInfo } = store.action;
    const counts = this.#latest.join();
    this.submitting = true;
    const answer = key
      ? await userInfo.setWorkState({ key, expire_in, ...(!builtIn && { val: words }) })
      : await userInfo.addWorkState({ val: words, expire_in });
    if (!isResSuccess(answer)) {
      tell('error', withReason(getText('workState.failed', '工作状态设置失败'), answer));
      if (counts()) runInAction(() => (this.submitting = false));
      return false;
    }
    // The server has taken the state by now, so this is told, and true returned, even when the
    // dialog has closed in the meantime.
    tell('success', getText('workState.done', '工作状态设置成功。'));
    if (!counts()) return true;
    runInAction(() => {
      this.submitting = false;
      this.editItem = undefined;
      this.#take(readState(answer.datas));
    });
    return true;
  }

  async remove({ key }: WorkState): Promise<void> {
    const counts = this.#latest.join();
    const answer = await store.action.userInfo.delWorkState({ key });
    if (isResSuccess(answer)) tell('success', getText('workState.deleted', '删除成功。'));
    else tell('error', withReason(getText('workState.notDeleted', '删除工作状态失败'), answer));
    // Read after a refusal too: without keys in the answer delKey is undefined, which equals no
    // entry's key, and the list stays as it is.
    const { delKey, curKey } = readKeys(answer.datas);
    // Both are looked up while the deleted entry is still in the list. The store is updated before
    // counts() is asked, so what colleagues see changes even if the dialog has closed.
    const wasCurrent = this.list.some((one) => one.key === delKey && one.isCurrent);
    const next = this.list.find((one) => one.key === curKey);
    // The deleted state was the current one: the user now shows the next one to his colleagues.
    if (wasCurrent) store.action.userInfo._wsUpdate({ datas: { val: next?.val } });
    if (!counts()) return;
    runInAction(() => {
      this.list = this.list.filter((one) => one.key !== delKey);
      // A new draft has no key either. Without the check for delKey it would match an undefined
      // one and be thrown away.
      if (delKey && this.editItem?.key === delKey) this.editItem = undefined;
      if (curKey) this.#take({ key: curKey, isCurrent: true });
    });
  }

  async switchAutoSync({ key, name }: AutoSync, isOn: boolean): Promise<void> {
    const answer = await store.action.msgTrain.setCloudConfsByArr([
      { key, value: isOn ? '1' : '0' },
    ]);
    if (!isResSuccess(answer)) {
      const what = name ? `“${name}”` : getText('workState.oneSwitch', '配置项自动同步');
      const failed = isOn
        ? getText('workState.onFailed', '开启失败')
        : getText('workState.offFailed', '关闭失败');
      tell('error', withReason(what + failed, answer));
    }
    // Loaded again after a refusal too, so that the switch shows what the server holds.
    await this.load();
  }

  #take(changed: Partial<WorkState>): void {
    if (!changed.key) return;
    this.list = withState(this.list, changed);
    // Taken from the merged list, because an answer may bring the key without the text.
    this.#onUpdate(this.list.find(({ key }) => key === changed.key)?.val ?? '');
  }
}

/**
 * Going through readState reads these keys just as those of the list are read, so the two can be
 * compared. A missing one stays undefined.
 */
function readKeys(datas: unknown): { delKey?: string; curKey?: string } {
  const { delKey, curKey } = record(datas);
  return { delKey: readState({ key: delKey }).key, curKey: readState({ key: curKey }).key };
}
