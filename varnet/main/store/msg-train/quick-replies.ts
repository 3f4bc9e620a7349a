/*
 * Keeps the user's quick replies in step with one JSON object among the cloud settings. Each
 * change is an Edit that runs on a copy of the classes just read; the result is written with the
 * md5 of that read, and memory changes only when the server returns what it stored. Reads and
 * saves queue up through inTurnOfConfs, so one save starts from the outcome of the one before.
 * Edits report a refusal as a value, and a refused edit is not sent.
 */
import { cloneDeep } from 'lodash-es';
import { action } from 'mobx';
import { reasonOf } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { renewal } from '../../../shared/answers/renewal';
import { getText } from '../../../shared/lang';
import { getCurrTs } from '../../../shared/shared-utils';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';
import {
  type CloudConf,
  type CloudConfActions,
  confsIn,
  isDone,
  storedObject,
} from './cloud-confs';
import { redo } from './redo';
import type { MsgTrainState } from './state';

interface QuickReply {
  id: string;
  txt: string;
  type: number;
}

export interface QuickReplyClass {
  classify_id: string;
  classify_name: string;
  replys: QuickReply[];
}

interface Saved {
  isOk: boolean;
  errMsg: string;
}

/**
 * Fields that this code does not know are carried along, because the whole object is written back
 * on the next save and they would be lost otherwise.
 */
function classOf(stored: unknown): QuickReplyClass {
  const { classify_id, classify_name, replys, ...others } = record(stored);
  return {
    ...others,
    classify_id: text(classify_id) ?? '',
    classify_name: text(classify_name) ?? '',
    replys: list(replys).map((reply) => {
      const { id, txt, type, ...fields } = record(reply);
      // A type that is missing, 0 or not a number becomes 1.
      return { ...fields, id: text(id) ?? '', txt: text(txt) ?? '', type: Number(type) || 1 };
    }),
  };
}

/** Changes the classes in place; answers something only to refuse. */
type Edit = (classes: QuickReplyClass[]) => Saved | undefined;

const KEY = 'fast_reply';
const DEFAULT_CLASS = '1';

const unread = (): string => getText('quickReply.unread', '快捷回复数据读取失败，请稍后重试。');

const refuse = (errMsg: string): Saved => ({ isOk: false, errMsg });

const isSame = (one: unknown, other: unknown): boolean => String(one) === String(other);

/** Texts that the user sends again and again, sorted into classes. */
export function quickReplies(
  state: MsgTrainState,
  loginInfo: ReadonlyMap<string, unknown>,
  confs: Pick<CloudConfActions, 'setCloudConfsByArr' | 'inTurnOfConfs'>,
) {
  // Answers are tied to the uid, so one that arrives after a change of user is not shown to the
  // next.
  const answers = new Latest(() => loginInfo.get('uid'));
  let lastId = 0;

  /** The time in seconds, or the next number if that is taken. */
  function newId(): string {
    // Two replies added within second 5000 get '5000' and '5001'; the clock alone would give both
    // the same id.
    lastId = Math.max(getCurrTs(), lastId + 1);
    return String(lastId);
  }

  const creatQRCls = (name: string, id = newId()): QuickReplyClass => ({
    classify_id: id,
    classify_name: name,
    replys: [],
  });

  /** The first class of that id, be it a text or a number. */
  const findQRCls = (
    classes: readonly (QuickReplyClass | null | undefined)[],
    id: string,
  ): QuickReplyClass | undefined =>
    classes.find((one) => one && isSame(one.classify_id, id)) ?? undefined;

  const setCurrQuickReplyClsId = action('更新内存的快捷回复分组ID', (id: string): void => {
    state.currQuickReplyClsId = id;
  });

  const updateQuickReplyConf = action(
    '更新内存的快捷回复数据',
    (stored: CloudConf[] = []): void => {
      // Without a stored object the current md5 is kept, and the value is read from undefined.
      const { key = KEY, value: text, md5 = state.quickReplyConf.md5 } = stored[0] ?? {};
      const value = storedObject(text);
      const classifys = list(value.classifys).filter(Boolean).map(classOf);
      // Class '1' has to exist, because the selection falls back to it. It is added in memory only
      // and reaches the server with the next save.
      if (!findQRCls(classifys, DEFAULT_CLASS)) {
        classifys.push(creatQRCls('默认分组', DEFAULT_CLASS));
      }
      state.quickReplyConf = { key, md5, value: { ...value, classifys } };
      // Comes last, since a class that was selected may be missing from the new list.
      if (!findQRCls(classifys, state.currQuickReplyClsId)) setCurrQuickReplyClsId(DEFAULT_CLASS);
    },
  );

  /** Only for tasks of `inTurnOfConfs`. */
  async function read(): Promise<Rec> {
    // Joined before the request, so that counts() can tell afterwards whether the answer still
    // matters.
    const counts = answers.join();
    const answer: Rec = await io.user.GoGetConfByKeys({ keys: [KEY] });
    if (isDone(answer) && counts()) updateQuickReplyConf(confsIn(answer));
    return answer;
  }

  const quickReplyRenewal = renewal('quick replies', read, {
    way: () => confs.inTurnOfConfs(quickReplyRenewal.now, {}),
  });

  async function save(edit: Edit): Promise<Saved> {
    // Without the stored replies, saving would overwrite them all.
    if (!isDone(await quickReplyRenewal.now())) return refuse(unread());
    // Value and md5 belong to the same read. That lets the server notice a change made elsewhere
    // after it.
    const { md5, value } = state.quickReplyConf;
    // Edits change the classes in place. On a copy, a refusal or failed write leaves the state
    // untouched.
    const classifys = cloneDeep([...(value.classifys ?? [])]);
    const refusal = edit(classifys);
    if (refusal && !refusal.isOk) return refusal;
    // Spreading the old value first keeps its other entries, such as a version, in what is
    // written.
    const edited = { ...value, classifys, modify_time: String(getCurrTs()) };
    const answer = await confs.setCloudConfsByArr([
      { key: KEY, value: JSON.stringify(edited), md5 },
    ]);
    if (!isDone(answer)) {
      // Another device may have changed the replies. Unless they are read again, the next try fails
      // as well.
      await read();
      return refuse(reasonOf(answer));
    }
    const stored = confsIn(answer);
    if (stored.length === 0)
      return refuse(getText('quickReply.oddAnswer', '服务端返回快捷回复数据异常。'));
    // Takes over the new md5 too; with the old one the next write would count as outdated.
    updateQuickReplyConf(stored);
    return { isOk: true, errMsg: '' };
  }

  /** The server tells nobody that another device has changed them, so they are read whenever they are opened. */
  const getQuickReplyConf = (): Promise<Rec> => {
    // Marks the earlier read as doubtful before asking; otherwise the request could be met by what
    // is already known.
    quickReplyRenewal.doubt();
    return confs.inTurnOfConfs(quickReplyRenewal.now, {});
  };

  // Reading, editing and writing form one turn, so two quick additions cannot both start from the
  // same classes and lose one reply.
  const saveQuickReplyConf = (edit: Edit): Promise<Saved> =>
    confs.inTurnOfConfs(() => save(edit), refuse(''));

  const addTo = (classes: QuickReplyClass[], clsId: string, txt: string): Saved | undefined => {
    const target = findQRCls(classes, clsId);
    if (!target)
      return refuse(getText('quickReply.noTarget', '数据异常，没有找到要添加到的分组。'));
    target.replys.push({ id: newId(), txt, type: 1 });
    return undefined;
  };

  const removeFrom = (classes: QuickReplyClass[], clsId: string, id: string): Saved | undefined => {
    const target = findQRCls(classes, clsId);
    // A missing or empty class is refused, but an id that is not found in a filled class is not:
    // the list stays the same and the removal counts as done.
    if (!target?.replys.length)
      return refuse(getText('quickReply.noneToRemove', '数据异常，没有找到要删除的快捷回复。'));
    target.replys = target.replys.filter((one) => !isSame(one.id, id));
    return undefined;
  };

  return {
    quickReplyRenewal,
    creatQRCls,
    findQRCls,
    setCurrQuickReplyClsId,
    updateQuickReplyConf,
    getQuickReplyConf,
    saveQuickReplyConf,

    addQuickReply: (txt: string, clsId: string): Promise<Saved> =>
      saveQuickReplyConf((classes) => addTo(classes, clsId, txt)),

    editQuickReply: (txt: string, id: string, clsId: string): Promise<Saved> =>
      saveQuickReplyConf((classes) => {
        const reply = findQRCls(classes, clsId)?.replys.find((one) => isSame(one.id, id));
        if (!reply)
          return refuse(getText('quickReply.noneToEdit', '数据异常，没有找到要编辑的快捷回复。'));
        reply.txt = txt;
        return undefined;
      }),

    delQuickReply: (id: string, clsId: string): Promise<Saved> =>
      saveQuickReplyConf((classes) => removeFrom(classes, clsId, id)),

    /** In one save: whatever fails, the reply is in one of the two classes. */
    moveQuickReply: (txt: string, id: string, from: string, to: string): Promise<Saved> =>
      saveQuickReplyConf((classes) => removeFrom(classes, from, id) ?? addTo(classes, to, txt)),

    /**
     * With `shown`, only applies what the user changed since then: other replies may have been
     * added.
     */
    replaceQuickReplyCls: (
      classes: readonly QuickReplyClass[],
      shown?: readonly QuickReplyClass[],
    ): Promise<Saved> => {
      // Noted before the turn begins, since the save reads the replies itself and the key would
      // then be set in any case.
      const wasRead = state.quickReplyConf.key !== '';
      return saveQuickReplyConf((stored) => {
        if (!shown && !wasRead) return refuse(unread());
        // With `shown`, the difference between it and `classes` is applied to the stored classes,
        // matched by classify_id. Without it, the given classes replace the stored ones entirely.
        const wanted = shown ? redo(shown, classes, stored, 'classify_id') : classes;
        // Replaces the contents of the array and not the variable, because save() goes on with the
        // array it passed in.
        stored.splice(0, stored.length, ...wanted);
        return undefined;
      });
    },
  };
}
