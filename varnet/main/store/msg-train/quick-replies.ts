import { cloneDeep } from 'lodash-es';
import { action, toJS } from 'mobx';
import { list, record, text } from '../../../shared/read';
import { getCurrTs } from '../../../shared/shared-utils';
import { reasonOf } from '../../reason';
import { type CloudConf, confsIn, isDone, storedObject } from './cloud-confs';
import { ConversationActions } from './conversations';

export interface QuickReply {
  id: string;
  txt: string;
  type: number;
}

export interface QuickReplyClass {
  classify_id: string;
  classify_name: string;
  replys: QuickReply[];
}

export interface Saved {
  isOk: boolean;
  errMsg: string;
}

function classOf(stored: unknown): QuickReplyClass {
  const { classify_id, classify_name, replys, ...others } = record(stored);
  return {
    ...others,
    classify_id: text(classify_id) ?? '',
    classify_name: text(classify_name) ?? '',
    replys: list(replys).map((reply) => {
      const { id, txt, type, ...fields } = record(reply);
      return { ...fields, id: text(id) ?? '', txt: text(txt) ?? '', type: Number(type) || 1 };
    }),
  };
}

/** Changes the classes in place; answers something only to refuse. */
type Edit = (classes: QuickReplyClass[]) => Saved | undefined;

const KEY = 'fast_reply';
const DEFAULT_CLASS = '1';

const refuse = (errMsg: string): Saved => ({ isOk: false, errMsg });

/** Texts that the user sends again and again, sorted into classes. */
export abstract class QuickReplyActions extends ConversationActions {
  #lastId = 0;

  getQuickReplyConf = async (): Promise<CloudConf[] | undefined> => {
    const uid = this.loginInfo.get('uid');
    const confs = await this.getCloudConfsByKeys([KEY]);
    if (confs && uid === this.loginInfo.get('uid')) this.updateQuickReplyConf(confs);
    return confs;
  };

  readonly updateQuickReplyConf = action(
    '更新内存的快捷回复数据',
    (confs: CloudConf[] = []): void => {
      const { key = KEY, value: stored, md5 } = confs[0] ?? {};
      const value = storedObject(stored);
      const classifys = list(value.classifys).filter(Boolean).map(classOf);
      if (!this.findQRCls(classifys, DEFAULT_CLASS)) {
        classifys.push(this.creatQRCls('默认分组', DEFAULT_CLASS));
      }
      Object.assign(this.state.quickReplyConf, { key, value: { ...value, classifys } });
      if (md5 !== undefined) this.state.quickReplyConf.md5 = md5;
      const { currQuickReplyClsId } = this.state;
      if (!this.findQRCls(classifys, currQuickReplyClsId))
        this.setCurrQuickReplyClsId(DEFAULT_CLASS);
    },
  );

  readonly setCurrQuickReplyClsId = action('更新内存的快捷回复分组ID', (id: string): void => {
    this.state.currQuickReplyClsId = id;
  });

  creatQRCls = (name: string, id = this.#newId()): QuickReplyClass => ({
    classify_id: id,
    classify_name: name,
    replys: [],
  });

  saveQuickReplyConf = async (edit: Edit): Promise<Saved> => {
    if (!this.state.quickReplyConf.key) {
      // An edit of nothing would take the place of all that is stored.
      await this.getQuickReplyConf();
      return refuse('快捷回复数据读取失败，请稍后重试。');
    }
    const { md5, value } = this.state.quickReplyConf;
    const { classifys = [], ...others } = cloneDeep(toJS(value));
    const refusal = edit(classifys);
    if (refusal && !refusal.isOk) return refusal;
    const edited = { ...others, classifys, modify_time: String(getCurrTs()) };
    const conf = { key: KEY, value: JSON.stringify(edited), md5 };
    const answer = await this.setCloudConfsByArr([conf]);
    if (!isDone(answer)) return refuse(reasonOf(answer));
    const stored = confsIn(answer);
    if (stored.length === 0) return refuse('服务端返回快捷回复数据异常。');
    this.updateQuickReplyConf(stored);
    return { isOk: true, errMsg: '' };
  };

  addQuickReply = (txt: string, clsId: string): Promise<Saved> =>
    this.saveQuickReplyConf((classes) => {
      const target = this.findQRCls(classes, clsId);
      if (!target) return refuse('数据异常，没有找到要添加到的分组。');
      target.replys.push({ id: this.#newId(), txt, type: 1 });
      return undefined;
    });

  editQuickReply = (txt: string, id: string, clsId: string): Promise<Saved> =>
    this.saveQuickReplyConf((classes) => {
      const reply = this.findQRCls(classes, clsId)?.replys.find((one) => isSame(one.id, id));
      if (!reply) return refuse('数据异常，没有找到要编辑的快捷回复。');
      reply.txt = txt;
      return undefined;
    });

  /** The first class of that id, be it a text or a number. */
  findQRCls = (
    classes: readonly (QuickReplyClass | null | undefined)[],
    id: string,
  ): QuickReplyClass | undefined =>
    classes.find((one) => one && isSame(one.classify_id, id)) ?? undefined;

  delQuickReply = (id: string, clsId: string): Promise<Saved> =>
    this.saveQuickReplyConf((classes) => {
      const target = this.findQRCls(classes, clsId);
      if (!target?.replys.length) return refuse('数据异常，没有找到要删除的快捷回复。');
      target.replys = target.replys.filter((one) => !isSame(one.id, id));
      return undefined;
    });

  replaceQuickReplyCls = (classes: QuickReplyClass[]): Promise<Saved> =>
    this.saveQuickReplyConf((stored) => {
      stored.splice(0, stored.length, ...classes);
      return undefined;
    });

  /** The time in seconds, moved on where two are made within one. */
  #newId(): string {
    this.#lastId = Math.max(getCurrTs(), this.#lastId + 1);
    return String(this.#lastId);
  }
}

const isSame = (one: unknown, other: unknown): boolean => String(one) === String(other);
