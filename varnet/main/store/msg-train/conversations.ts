/*
 * Lets the user fold groups and arrange classes, and stores both in the cloud configuration.
 * Either change builds a new value from the state and sends it whole through `setConfByKeys`, with
 * the digest that belongs to it. Folded groups are read from the server first if they are not
 * known yet. Opening the folded view moves the list to its top, and closing it brings back the
 * former place.
 */
import { action } from 'mobx';
import { CLASSES, CloudConfActions, FOLDED } from './cloud-confs';
import { ALL, type ConvClassEntry, isBuiltinConvCls, UNREAD } from './conv-class';
import { showError } from './outcome';
import type { FoldConv } from './state';

/** The list is drawn anew when the view changes, and only then as high as before. */
const REDRAWN_MS = 200;

/** How the user sorts his conversations: groups folded into one entry, and classes with a tab each. */
export abstract class ConversationActions extends CloudConfActions {
  #scrollTop = 0;
  #scrollTimer: ReturnType<typeof setTimeout> | undefined;

  readonly setFoldConvCurr = action(
    '设置当前是否正打开“折叠的群聊”',
    (value: FoldConv['curr']): void => {
      const { foldConv } = this.state;
      // Without this, opening the view that is already open would save its own scroll position
      // over that of the list.
      if (foldConv.curr === value) return;
      const scrolled = document.querySelector('.im-session-list-scroll')?.scrollTop ?? 0;
      // Opening at 120 scrolls to 0 and saves 120; closing scrolls back to the saved 120. `top`
      // has to be read before the next line overwrites the field.
      const top = value ? 0 : this.#scrollTop;
      this.#scrollTop = value ? scrolled : 0;
      foldConv.curr = value;
      scrollList(top);
      // A timer still waiting from the last switch would scroll this view to the place meant for
      // the other one.
      clearTimeout(this.#scrollTimer);
      this.#scrollTimer = setTimeout(scrollList, REDRAWN_MS, top);
    },
  );

  isFoldConvCurr = (value: FoldConv['curr']): boolean => this.state.foldConv.curr === value;

  readonly updateFoldGroupIds = action(
    '保存折叠群聊配置到服务端',
    async (operation: 'add' | 'del' | 'toogle', gid: string): Promise<boolean> => {
      if (!this.state.foldConv.value.group && !(await this.#readFolded())) return false;
      const { value, md5 } = this.state.foldConv;
      // The id is taken out first whatever the operation, so it cannot be doubled, and adding it
      // again moves it to the end. `toogle` asks the state, which still holds the old group.
      const group = (value.group ?? []).filter((id) => id !== gid);
      const adds = operation === 'add' || (operation === 'toogle' && !this.hasFoldGid(gid));
      if (adds) group.push(gid);
      return this.setConfByKeys([{ key: FOLDED, value: JSON.stringify({ ...value, group }), md5 }]);
    },
  );

  /** Written from nothing, the list would take the place of the stored one. */
  async #readFolded(): Promise<boolean> {
    const stored = await this.getCloudConfsByKeys([FOLDED]);
    if (stored) this.updateMsgTrainConf(stored);
    else showError('保存失败(折叠群聊数据读取失败)');
    return stored !== undefined;
  }

  getFoldGidsMap = (): Record<string, true> =>
    Object.fromEntries((this.state.foldConv.value.group ?? []).map((gid) => [gid, true]));

  hasFoldGid = (gid: string): boolean => this.state.foldConv.value.group?.includes(gid) ?? false;

  readonly setCurrConvClsId = action('设置当前正打开的会话分组ID', (id: string | null): void => {
    this.state.convGroup.currClsId = id;
    if (id !== UNREAD) this.stillShown.clear();
    const tabs = document.querySelectorAll<HTMLElement>('.cls-list-wrap [data-id]');
    const tab = [...tabs].find(({ dataset }) => dataset.id === (id ?? ALL));
    tab?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  });

  isBuiltinConvCls = isBuiltinConvCls;

  saveConvClsConf = (classes: readonly ConvClassEntry[], md5: string): Promise<boolean> => {
    const classifies = classes.map(({ id, isShow, name, conversations }) => ({
      id: String(id),
      isShow: Number(isShow) === 1 ? 1 : 0,
      ...(name && { name }),
      ...(conversations && { conversations }),
    }));
    const { currClsId } = this.state.convGroup;
    const keepsTab = classifies.some(({ id, isShow }) => id === currClsId && isShow === 1);
    // A class that is hidden or gone cannot stay open. The tab is left before the write, and stays
    // left if the write fails.
    if (currClsId !== null && !keepsTab) this.setCurrConvClsId(null);
    return this.setConfByKeys([{ key: CLASSES, value: JSON.stringify({ classifies }), md5 }]);
  };

  addConvCls = async (name: string, sessionId?: string): Promise<ConvClassEntry | false> => {
    const [first, ...others] = this.state.convGroup.list;
    if (!first) {
      showError('会话分组数据异常！');
      return false;
    }
    const added = {
      id: String(Date.now()),
      name,
      conversations: sessionId ? [sessionId] : [],
      isShow: 1,
    };
    const classes = [first, added, ...others];
    return (await this.saveConvClsConf(classes, this.state.convGroup.md5)) && added;
  };

  updateConvCls = async (clsId: string, fields: Partial<ConvClassEntry>): Promise<boolean> => {
    const { list, md5 } = this.state.convGroup;
    // An id that matches nothing would otherwise write the list unchanged and could still report
    // success.
    if (!list.some(({ id }) => id === clsId)) {
      showError('目标会话分组不存在，可能已在其他端删除');
      return false;
    }
    const classes = list.map((one) => (one.id === clsId ? { ...one, ...fields } : one));
    return this.saveConvClsConf(classes, md5);
  };
}

function scrollList(top: number): void {
  const area = document.querySelector('.im-session-list-scroll');
  if (area) area.scrollTop = top;
}
