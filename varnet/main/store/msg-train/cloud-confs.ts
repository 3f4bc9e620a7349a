import { isPlainObject } from 'lodash-es';
import { action } from 'mobx';
import { binIntJsonParse } from 'relvo';
import { afterList } from '../../../shared/answers/after-list';
import { reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { inTurn } from '../../../shared/answers/in-turn';
import { Latest } from '../../../shared/answers/latest';
import { renewal } from '../../../shared/answers/renewal';
import { getText } from '../../../shared/lang';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../../io';
import type { ConvClasses } from './conv-classes';
import type { ItemKey } from './items';
import { tellNotSaved } from './outcome';
import type { Shortcuts } from './shortcuts';
import type { MsgTrainState } from './state';

/** A setting that follows the user from device to device. */
export interface CloudConf {
  key: string;
  value: string;
  /** As the server last gave it; a write without the newest one is refused. */
  md5?: string;
}

export const CLASSES = 'conversation_classify';
export const FOLDED = 'folded_conv';

/** The stored object. Only ids that a number can't hold become texts, so that it can be written back. */
export function storedObject(value: unknown): Rec {
  const parsed = binIntJsonParse(value, false);
  return isPlainObject(parsed) ? record(parsed) : {};
}

export const cloudConfs = (entries: unknown): CloudConf[] =>
  list(entries).map((entry) => {
    const { key, value, md5 } = record(entry);
    return { key: text(key) ?? '', value: text(value) ?? '', md5: text(md5) };
  });

export const confsIn = (answer: Rec): CloudConf[] => cloudConfs(record(answer.datas).conf_datas);

export const isDone = (answer: Rec): boolean => text(answer.err_code) === '0';

const tellWhy = (answer: Rec): void =>
  tellNotSaved(reasonOf(answer) || getText('msgTrain.outcome.unknown', '未知错误'));

interface Neighbours {
  items: Shortcuts;
  classes: Pick<ConvClasses, 'classesOf'>;
  /** What is asked anew when an item is shown. */
  refresh: Partial<Record<ItemKey, () => Promise<void>>>;
}

/** The settings of the message train, kept by the server. */
export function cloudConfActions(
  state: MsgTrainState,
  loginInfo: ReadonlyMap<string, unknown>,
  { items, classes, refresh }: Neighbours,
) {
  const user = new Latest(() => loginInfo.get('uid'));
  const takeTurn = inTurn();
  const change = changes();
  /**
   * Settings that other devices have changed since the current request was sent: its answer may be
   * older.
   */
  const heard = new Map<string, CloudConf>();

  /**
   * Settings are read and written one after the other, since each write has to name the digest of
   * the last. The task hears whether the newest are here. If another user has logged in before its turn comes, it
   * doesn't run, and `gone` is the result.
   */
  const inTurnOfConfs = <Value>(
    task: (newest: Rec) => Promise<Value>,
    gone: Value,
  ): Promise<Value> => {
    const counts = user.join();
    return takeTurn(async () => {
      const newest = counts() ? await confRenewal.now() : {};
      return counts() ? task(newest) : gone;
    });
  };

  /** For tasks that write what they make of the settings: what couldn't be read must not be overwritten. */
  const changeInTurn = <Value>(task: () => Promise<Value>): Promise<Value | false> =>
    inTurnOfConfs<Value | false>(async (newest) => {
      if (isDone(newest)) return task();
      tellWhy(newest);
      return false;
    }, false);

  const updateMsgTrainConf = action(
    '设置消息直达号开关配置缓存',
    (confs: CloudConf[], isFull = false): void => {
      const find = (key?: string) => confs.find((conf) => conf.key === key);
      for (const { key, field } of state.items) {
        const shown = field && find(field);
        if (!shown) continue;
        items.setItemByKey(key, { visible: Boolean(Number(shown.value)) });
        afterList(() => refresh[key]?.());
      }
      const classify = find(CLASSES);
      if (isFull || classify) {
        const { classifies } = storedObject(classify?.value);
        const md5 = classify?.md5 ?? '';
        state.convGroup = { ...state.convGroup, md5, list: classes.classesOf(classifies) };
      }
      const folded = find(FOLDED);
      if (isFull || folded) {
        const value = storedObject(folded?.value);
        const group = Array.isArray(value.group) ? value.group.map(String) : [];
        const md5 = folded?.md5 ?? '';
        state.foldConv = { ...state.foldConv, md5, value: { ...value, group } };
      }
    },
  );

  /** Undefined if the settings couldn't be read; an empty list means that there are none. */
  const getCloudConfsByKeys = async (keys: string[]): Promise<CloudConf[] | undefined> => {
    const answer = await io.user.GoGetConfByKeys({ keys });
    return isDone(answer) ? confsIn(answer) : undefined;
  };

  const setCloudConfsByArr = (confs: CloudConf[]): Promise<Rec> =>
    change('', () => io.user.GoSetConfByKeys({ conf_datas: confs }), {
      ask: () => io.user.GoGetConfByKeys({ keys: confs.map(({ key }) => key) }),
      isDone(answer) {
        const stored = confsIn(answer);
        const isStored = ({ key, value }: CloudConf) =>
          stored.some((one) => one.key === key && one.value === value);
        return confs.every(isStored) && { datas: answer.datas };
      },
    });

  async function readAll(): Promise<Rec> {
    const counts = user.join();
    heard.clear();
    const switches = state.items.flatMap(({ field }) => field ?? []);
    const answer: Rec = await io.user.GoGetConfByKeys({ keys: [...switches, CLASSES, FOLDED] });
    if (!counts() || !isDone(answer)) return answer;
    const confs = confsIn(answer);
    const others = confs.filter(({ key }) => !heard.has(key));
    if (confs.length > 0) updateMsgTrainConf([...others, ...heard.values()], true);
    return answer;
  }

  // `inTurnOfConfs` renews the settings before each task.
  const confRenewal = renewal('confs', readAll, {
    way: () => inTurnOfConfs(async (newest) => newest, {}),
  });

  /** Only for tasks of `inTurnOfConfs`. Answers whether the settings are stored. */
  async function writeConfs(confs: CloudConf[]): Promise<boolean> {
    const counts = user.join();
    heard.clear();
    const answer = await setCloudConfsByArr(confs);
    if (!counts()) return false;
    if (!isDone(answer)) {
      // The server may have stored them all the same, or refused them because another device has
      // changed them.
      confRenewal.soon();
      tellWhy(answer);
      return false;
    }
    const stored = confsIn(answer);
    if (stored.length > 0 && heard.size === 0) updateMsgTrainConf(stored);
    else await readAll();
    return true;
  }

  return {
    confRenewal,
    inTurnOfConfs,
    changeInTurn,
    writeConfs,
    updateMsgTrainConf,
    getCloudConfsByKeys,
    setCloudConfsByArr,

    getCloudConfs: action(
      '读取消息直达号开关配置',
      (): Promise<Rec> => inTurnOfConfs(async (newest) => newest, {}),
    ),

    /** Another device has changed them. */
    hearOfConfs: (confs: CloudConf[]): void => {
      for (const conf of confs) heard.set(conf.key, conf);
      updateMsgTrainConf(confs);
    },

    setConfByKeys: action(
      '保存消息直达号开关配置',
      (confs: CloudConf[]): Promise<boolean> => changeInTurn(() => writeConfs(confs)),
    ),
  };
}

export type CloudConfActions = ReturnType<typeof cloudConfActions>;
