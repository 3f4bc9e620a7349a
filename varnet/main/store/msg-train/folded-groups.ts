import { action } from 'mobx';
import { getText } from '../../../shared/lang';
import { type CloudConfActions, FOLDED } from './cloud-confs';
import { tellNotSaved } from './outcome';
import type { FoldConv, MsgTrainState } from './state';

/**
 * The list is drawn anew when the view changes, and can be scrolled to its old place only after
 * that.
 */
const REDRAWN_MS = 200;

function scrollList(top: number): void {
  const area = document.querySelector('.im-session-list-scroll');
  if (area) area.scrollTop = top;
}

/** Groups that the user folded into one entry of the conversation list. */
export function foldedGroups(state: MsgTrainState, confs: CloudConfActions) {
  let scrollTop = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /**
   * Answers whether the folded groups were read. Without them, a change would overwrite the stored
   * list.
   */
  async function read(): Promise<boolean> {
    const stored = await confs.getCloudConfsByKeys([FOLDED]);
    if (stored) confs.updateMsgTrainConf(stored);
    else tellNotSaved(getText('msgTrain.outcome.foldedUnread', '折叠群聊数据读取失败'));
    return stored !== undefined;
  }

  const hasFoldGid = (gid: string): boolean => state.foldConv.value.group?.includes(gid) ?? false;

  return {
    hasFoldGid,

    getFoldGidsMap: (): Record<string, true> =>
      Object.fromEntries((state.foldConv.value.group ?? []).map((gid) => [gid, true])),

    isFoldConvCurr: (value: FoldConv['curr']): boolean => state.foldConv.curr === value,

    setFoldConvCurr: action('设置当前是否正打开“折叠的群聊”', (value: FoldConv['curr']): void => {
      if (state.foldConv.curr === value) return;
      const scrolled = document.querySelector('.im-session-list-scroll')?.scrollTop ?? 0;
      const top = value ? 0 : scrollTop;
      scrollTop = value ? scrolled : 0;
      state.foldConv = { ...state.foldConv, curr: value };
      scrollList(top);
      clearTimeout(timer);
      timer = setTimeout(scrollList, REDRAWN_MS, top);
    }),

    updateFoldGroupIds: action(
      '保存折叠群聊配置到服务端',
      (operation: 'add' | 'del' | 'toogle', gid: string): Promise<boolean> =>
        confs.changeInTurn(async () => {
          if (!state.foldConv.value.group && !(await read())) return false;
          const { value, md5 } = state.foldConv;
          const group = (value.group ?? []).filter((id) => id !== gid);
          const adds = operation === 'add' || (operation === 'toogle' && !hasFoldGid(gid));
          if (adds) group.push(gid);
          const folded = JSON.stringify({ ...value, group });
          return confs.writeConfs([{ key: FOLDED, value: folded, md5 }]);
        }),
    ),
  };
}
