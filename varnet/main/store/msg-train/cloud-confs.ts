import { isPlainObject } from 'lodash-es';
import { action } from 'mobx';
import { binIntJsonParse } from 'relvo';
import { getText } from '../../../shared/lang';
import { Latest } from '../../../shared/latest';
import { list, type Rec, record, text } from '../../../shared/read';
import { io } from '../../io';
import { reasonOf } from '../../reason';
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
  const newest = new Latest(() => loginInfo.get('uid'));

  const updateMsgTrainConf = action(
    '设置消息直达号开关配置缓存',
    (confs: CloudConf[], isFull = false): void => {
      const find = (key?: string) => confs.find((conf) => conf.key === key);
      for (const { key, field } of state.items) {
        const shown = field && find(field);
        if (!shown) continue;
        items.setItemByKey(key, { visible: Boolean(Number(shown.value)) });
        void refresh[key]?.();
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

  /** Nothing when they couldn't be read, which is not the same as none. */
  const getCloudConfsByKeys = async (keys: string[]): Promise<CloudConf[] | undefined> => {
    const answer = await io.user.GoGetConfByKeys({ keys });
    return isDone(answer) ? confsIn(answer) : undefined;
  };

  const setCloudConfsByArr = (confs: CloudConf[]): Promise<Rec> =>
    io.user.GoSetConfByKeys({ conf_datas: confs });

  const getCloudConfs = action('读取消息直达号开关配置', (): Promise<void> => {
    const switches = state.items.flatMap(({ field }) => field ?? []);
    const asked = getCloudConfsByKeys([...switches, CLASSES, FOLDED]);
    return newest.use(asked, (confs) => {
      if (confs?.length) updateMsgTrainConf(confs, true);
    });
  });

  return {
    updateMsgTrainConf,
    getCloudConfsByKeys,
    setCloudConfsByArr,
    getCloudConfs,

    setConfByKeys: action(
      '保存消息直达号开关配置',
      async (confs: CloudConf[]): Promise<boolean> => {
        const answer = await setCloudConfsByArr(confs);
        if (isDone(answer)) void getCloudConfs();
        else tellNotSaved(reasonOf(answer) || getText('msgTrain.outcome.unknown', '未知错误'));
        return isDone(answer);
      },
    ),
  };
}

export type CloudConfActions = ReturnType<typeof cloudConfActions>;
