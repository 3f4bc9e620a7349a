import { isPlainObject } from 'lodash-es';
import { action } from 'mobx';
import { binIntJsonParse } from 'relvo';
import { Latest } from '../../../shared/latest';
import { list, type Rec, record, text } from '../../../shared/read';
import { io } from '../../io';
import { reasonOf } from '../../reason';
import { type ClassContext, convClasses, sessionWith, UNREAD } from './conv-class';
import { DealLaterActions } from './deal-later';
import type { ItemKey } from './items';
import { showError } from './outcome';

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

/** The settings of the message train, kept by the server. */
export abstract class CloudConfActions extends DealLaterActions {
  /** Conversations that stay among the unread ones until the user turns to another class. */
  protected readonly stillShown = new Set<string>();

  readonly #newest = new Latest();

  readonly #context: ClassContext = {
    classes: () => this.state.convGroup.list,
    isUnread: (id) => this.#isUnread(id),
  };

  readonly setConfByKeys = action(
    '保存消息直达号开关配置',
    async (confs: CloudConf[]): Promise<boolean> => {
      const answer = await this.setCloudConfsByArr(confs);
      if (isDone(answer)) void this.getCloudConfs();
      else showError(`保存失败(${reasonOf(answer) || '未知错误'})`);
      return isDone(answer);
    },
  );

  readonly getCloudConfs = action('读取消息直达号开关配置', (): Promise<void> => {
    const uid = this.loginInfo.get('uid');
    const switches = this.state.items.flatMap(({ field }) => field ?? []);
    const asked = this.getCloudConfsByKeys([...switches, CLASSES, FOLDED]);
    return this.#newest.use(asked, (confs) => {
      if (confs?.length && uid === this.loginInfo.get('uid')) this.updateMsgTrainConf(confs, true);
    });
  });

  /** Nothing when they couldn't be read, which is not the same as none. */
  getCloudConfsByKeys = async (keys: string[]): Promise<CloudConf[] | undefined> => {
    const answer = await io.user.GoGetConfByKeys({ keys });
    return isDone(answer) ? confsIn(answer) : undefined;
  };

  setCloudConfsByArr = (confs: CloudConf[]): Promise<Rec> =>
    io.user.GoSetConfByKeys({ conf_datas: confs });

  readonly updateMsgTrainConf = action(
    '设置消息直达号开关配置缓存',
    (confs: CloudConf[], isFull = false): void => {
      const find = (key?: string) => confs.find((conf) => conf.key === key);
      for (const item of this.state.items) {
        const shown = item.field && find(item.field);
        if (!shown) continue;
        item.visible = Boolean(Number(shown.value));
        void this.#refresh[item.key]?.();
      }
      const classes = find(CLASSES);
      if (isFull || classes) {
        const { classifies } = storedObject(classes?.value);
        this.state.convGroup.list = convClasses(classifies, this.#context);
        this.state.convGroup.md5 = classes?.md5 ?? '';
      }
      const folded = find(FOLDED);
      if (isFull || folded) {
        const value = storedObject(folded?.value);
        const group = Array.isArray(value.group) ? value.group.map(String) : [];
        Object.assign(this.state.foldConv, { value: { ...value, group }, md5: folded?.md5 ?? '' });
      }
    },
  );

  readonly #refresh: Partial<Record<ItemKey, () => Promise<void>>> = {
    at: () => this.atItemUpdate(),
    follow: this.followItemUpdate,
    todo: this.todoItemUpdate,
    emoji: () => this.emojiItemUpdate(),
  };

  #isUnread(id: string): boolean {
    const session = sessionWith(id);
    const isUnread = Number(session?.isCall) === 0 && Number(session?.mark) !== 0;
    if (isUnread && this.state.convGroup.currClsId === UNREAD) this.stillShown.add(id);
    return isUnread || this.stillShown.has(id);
  }
}
