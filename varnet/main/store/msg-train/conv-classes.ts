import { action } from 'mobx';
import { getText } from '../../../shared/lang';
import { CLASSES, type CloudConfActions } from './cloud-confs';
import {
  ALL,
  type ClassContext,
  type ConvClass,
  type ConvClassEntry,
  convClasses as classesFrom,
  isBuiltinConvCls,
  sessionWith,
  UNREAD,
} from './conv-class';
import { showError } from './outcome';
import type { MsgTrainState } from './state';

/** The classes of the conversation list, with a tab each, and which of them is open. */
export function convClasses(state: MsgTrainState) {
  /** Conversations that stay among the unread ones until the user turns to another class. */
  const stillShown = new Set<string>();

  const context: ClassContext = {
    classes: () => state.convGroup.list,
    isUnread: (id) => {
      const session = sessionWith(id);
      const isUnread = Number(session?.isCall) === 0 && Number(session?.mark) !== 0;
      if (isUnread && state.convGroup.currClsId === UNREAD) stillShown.add(id);
      return isUnread || stillShown.has(id);
    },
  };

  return {
    isBuiltinConvCls,

    /** The stored classes, completed. */
    classesOf: (classifies: unknown): ConvClass[] => classesFrom(classifies, context),

    resetClasses: (): void => {
      state.convGroup = { md5: '', currClsId: null, list: [] };
      stillShown.clear();
    },

    setCurrConvClsId: action('设置当前正打开的会话分组ID', (id: string | null): void => {
      state.convGroup = { ...state.convGroup, currClsId: id };
      if (id !== UNREAD) stillShown.clear();
      const tabs = document.querySelectorAll<HTMLElement>('.cls-list-wrap [data-id]');
      const tab = [...tabs].find(({ dataset }) => dataset.id === (id ?? ALL));
      tab?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    }),
  };
}

export type ConvClasses = ReturnType<typeof convClasses>;

/** Making and changing classes. */
export function classEditing(
  state: MsgTrainState,
  { setCurrConvClsId }: Pick<ConvClasses, 'setCurrConvClsId'>,
  { setConfByKeys }: Pick<CloudConfActions, 'setConfByKeys'>,
) {
  const saveConvClsConf = (classes: readonly ConvClassEntry[], md5: string): Promise<boolean> => {
    const classifies = classes.map(({ id, isShow, name, conversations }) => ({
      id: String(id),
      isShow: Number(isShow) === 1 ? 1 : 0,
      ...(name && { name }),
      ...(conversations && { conversations }),
    }));
    const { currClsId } = state.convGroup;
    const keepsTab = classifies.some(({ id, isShow }) => id === currClsId && isShow === 1);
    if (currClsId !== null && !keepsTab) setCurrConvClsId(null);
    return setConfByKeys([{ key: CLASSES, value: JSON.stringify({ classifies }), md5 }]);
  };

  return {
    saveConvClsConf,

    addConvCls: async (name: string, sessionId?: string): Promise<ConvClassEntry | false> => {
      const [first, ...others] = state.convGroup.list;
      if (!first) {
        showError(getText('msgTrain.outcome.noClasses', '会话分组数据异常！'));
        return false;
      }
      const added = {
        id: String(Date.now()),
        name,
        conversations: sessionId ? [sessionId] : [],
        isShow: 1,
      };
      const classes = [first, added, ...others];
      return (await saveConvClsConf(classes, state.convGroup.md5)) && added;
    },

    updateConvCls: async (clsId: string, fields: Partial<ConvClassEntry>): Promise<boolean> => {
      const { list, md5 } = state.convGroup;
      if (!list.some(({ id }) => id === clsId)) {
        showError(getText('msgTrain.outcome.classGone', '目标会话分组不存在，可能已在其他端删除'));
        return false;
      }
      const classes = list.map((one) => (one.id === clsId ? { ...one, ...fields } : one));
      return saveConvClsConf(classes, md5);
    },
  };
}
