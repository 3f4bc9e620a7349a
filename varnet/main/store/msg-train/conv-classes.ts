/*
 * Decides which tabs the conversation list has and which is open, and carries edits of them to the
 * cloud store. Stored classes are completed with a context that reads the live state, so they can
 * ask about unread conversations and about each other. Edits run in turn through `changeInTurn`,
 * are cut to their stored fields and written with the digest they rest on. A history of earlier
 * lists lets an edit made on an older list be redone on the present one.
 */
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
import { redo } from './redo';
import type { MsgTrainState } from './state';

/** The classes of the conversation list, with a tab each, and which of them is open. */
export function convClasses(state: MsgTrainState) {
  /** Conversations that stay among the unread ones until the user turns to another class. */
  const stillShown = new Set<string>();

  const context: ClassContext = {
    classes: () => state.convGroup.list,
    // Asking has an effect: while the unread class is open, an id found unread is noted, so a
    // conversation whose `mark` falls from 3 to 0 stays listed. An id without a session gives NaN
    // for `isCall` and does not count as unread.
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

/**
 * Cuts a class to its stored fields, since a `ConvClass` also carries `ui_name` and flags that
 * `JSON.stringify` would write. An empty name is left out, an empty array of conversations is
 * kept.
 */
const entryOf = ({ id, isShow, name, conversations }: ConvClassEntry): ConvClassEntry => ({
  id: String(id),
  isShow: Number(isShow) === 1 ? 1 : 0,
  ...(name && { name }),
  ...(conversations && { conversations }),
});

type Classes = readonly ConvClassEntry[];

/** Making and changing classes. */
export function classEditing(
  state: MsgTrainState,
  { setCurrConvClsId }: Pick<ConvClasses, 'setCurrConvClsId'>,
  { changeInTurn, writeConfs }: Pick<CloudConfActions, 'changeInTurn' | 'writeConfs'>,
) {
  /** What the classes were before each change that was made here, until another device changes them. */
  const before = new Map<string, Classes>();
  let lastOwn = '';

  /** Only for tasks of `changeInTurn`. */
  async function write(classes: Classes, md5: string): Promise<boolean> {
    const { currClsId, md5: known, list } = state.convGroup;
    const classifies = classes.map(entryOf);
    const keepsTab = classifies.some(({ id, isShow }) => id === currClsId && isShow === 1);
    if (currClsId !== null && !keepsTab) setCurrConvClsId(null);
    const value = JSON.stringify({ classifies });
    if (!(await writeConfs([{ key: CLASSES, value, md5 }]))) return false;
    // A digest other than the last own one means that the list came from elsewhere, so the older
    // entries no longer lead to it. After own changes from A to B to C the map holds A and B; if D
    // then arrives, the next write drops both and keeps D.
    if (known !== lastOwn) before.clear();
    before.set(known, list.map(entryOf));
    lastOwn = state.convGroup.md5;
    return true;
  }

  /** Calls `edit` with the newest classes, and writes the result if there is one. */
  const editConvClasses = (edit: (classes: Classes) => Classes | undefined): Promise<boolean> =>
    changeInTurn(async () => {
      const classes = edit(state.convGroup.list);
      return classes ? write(classes, state.convGroup.md5) : false;
    });

  return {
    editConvClasses,

    /** Writes classes that were made of those with this digest, unless another device has changed them. */
    saveConvClsConf: (classes: Classes, md5: string): Promise<boolean> =>
      changeInTurn(async () => {
        const { md5: known, list } = state.convGroup;
        // If the classes were made from A and own changes have led to C, the edit is redone on C
        // and written with the digest of C. Where no earlier list is found, the classes go out as
        // they are, with the digest of the caller.
        const shown = known === lastOwn ? before.get(md5) : undefined;
        return shown
          ? write(redo(shown, classes.map(entryOf), list.map(entryOf), 'id'), known)
          : write(classes, md5);
      }),

    addConvCls: async (name: string, sessionId?: string): Promise<ConvClassEntry | false> => {
      const added = {
        id: String(Date.now()),
        name,
        conversations: sessionId ? [sessionId] : [],
        isShow: 1,
      };
      // The new class takes the second place: 1 3 2 becomes 1 new 3 2.
      const isSaved = await editConvClasses(([first, ...others]) => {
        if (first) return [first, added, ...others];
        showError(getText('msgTrain.outcome.noClasses', '会话分组数据异常！'));
        return undefined;
      });
      return isSaved && added;
    },

    updateConvCls: (clsId: string, fields: Partial<ConvClassEntry>): Promise<boolean> =>
      editConvClasses((classes) => {
        if (classes.some(({ id }) => id === clsId)) {
          return classes.map((one) => (one.id === clsId ? { ...one, ...fields } : one));
        }
        showError(getText('msgTrain.outcome.classGone', '目标会话分组不存在，可能已在其他端删除'));
        return undefined;
      }),
  };
}
