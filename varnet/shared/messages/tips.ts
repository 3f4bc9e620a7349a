/*
 * Writes the sentence for a notice by its event. `tipsEvents` maps the event to a builder; a
 * builder that names people gets them from `contextOf` and fills them into a text of `lookUp`.
 * `strangersIn` tells which of the people a notice may name are not in the user store yet.
 */
import { straight } from '../../../words/direction';
import { getText, type Values } from '../lang';
import { listed } from '../lang/punctuation';
import { mainState } from '../page';
import { nameOf } from '../records';
import type { Person } from '../types';
import { beginningOf } from '../values/beginning';
import { record, table, text } from '../values/read';

/** A notice inside a conversation: what happened, and who took part. */
export interface TipItem {
  event?: string;
  sender?: Person;
  receiver?: Person[];
  /** What changed: a new name, or the new state of a switch. */
  notify?: string;
  time?: unknown;
  /** The current user. */
  uid?: string;
  [field: string]: unknown;
}

/** Everything that a text about a tip may name. */
interface TipContext {
  isSender: boolean;
  isReveiver: boolean;
  /**
   * The keys are the placeholders of the texts, such as {senderName}. Renaming one here leaves the
   * texts that use it unfilled.
   */
  values: {
    senderName: string;
    receiverName: string;
    receiverNames: string;
    countTxt: string;
    notify: string;
  };
}

/**
 * Receivers beyond this many make `countTxt` appear. `strangersIn` looks at one more, since the
 * user may be among them and needs no looking up.
 */
const NAMES_AT_MOST = 3;

const lookUp = (key: string, fallback: string, values?: Values): string =>
  getText(`messageTips.${key}`, fallback, values);

/** How much is shown of an unknown person's name: a message may claim any length. */
const WRITTEN_LETTERS = 30;

/**
 * The written name is only a fallback for `nameOf`, cut before it is handed over.
 */
const displayName = (person?: Person): string =>
  straight(nameOf(person?.uid, beginningOf(person?.name || person?.n, WRITTEN_LETTERS)));

/** Whom a notice may name, and nobody here knows yet. */
export const strangersIn = ({ sender, receiver = [] }: TipItem): string[] =>
  [sender, ...receiver.slice(0, NAMES_AT_MOST + 1)].flatMap((person) =>
    person?.uid && !mainState()?.userInfo.userInfo.has(person.uid) ? person.uid : [],
  );

function contextOf({ uid, sender, receiver = [], notify }: TipItem): TipContext {
  const you = lookUp('you', '你');
  // Without the first check, a person without an id would count as the user whenever `uid` is
  // missing.
  const isUser = (person?: Person) => uid !== undefined && person?.uid === uid;
  const isReveiver = receiver.some(isUser);
  const names: string[] = [];
  for (const person of receiver) {
    // The user goes to the front and isn't held back by the limit: receivers 1, 2, 3, me give
    // 你、1、2、3.
    if (isUser(person)) names.unshift(you);
    else if (names.length < NAMES_AT_MOST) names.push(displayName(person));
  }
  // The count covers all receivers, named ones and the user included: five people give three names
  // and 等5人.
  const isCut = receiver.length > NAMES_AT_MOST;
  return {
    isSender: isUser(sender),
    isReveiver,
    values: {
      senderName: isUser(sender) ? you : displayName(sender),
      receiverName: isReveiver ? you : displayName(receiver[0]),
      receiverNames: listed(names),
      countTxt: isCut ? lookUp('countTxt', '等{count}人', { count: receiver.length }) : '',
      notify: straight(notify ?? ''),
    },
  };
}

type TextBuilder = (tip: TipItem) => string;

/**
 * Looks nothing up until a tip comes, so names and language are those of the moment when the text
 * is built.
 */
const says =
  (key: string, fallback: string): TextBuilder =>
  (tip) =>
    lookUp(key, fallback, contextOf(tip).values);

/** One text for the user who did it, another for everybody else. */
const bySender =
  (key: string, own: string, others: string): TextBuilder =>
  (tip) => {
    const { isSender, values } = contextOf(tip);
    // The text for the others lies under the same key with `To` added: `conference.reject` and
    // `conference.rejectTo`. A new use needs both.
    return isSender ? lookUp(key, own, values) : lookUp(`${key}To`, others, values);
  };

const switched =
  (key: string, what: string): TextBuilder =>
  ({ notify }) => {
    // A list and not an object, because these texts take the name of the setting by position, as
    // $0.
    const values = [getText(`groupSetting.${key}`, what)];
    // Only the text '1' means on; a missing `notify` reads as switched off.
    return notify === '1'
      ? lookUp('switchedOn', '本群已开启$0', values)
      : lookUp('switchedOff', '本群已关闭$0', values);
  };

function conferenceEnd(tip: TipItem): string {
  const { isSender, values } = contextOf(tip);
  const { h, m, s } = record(tip.time);
  // The parts are joined as they come, without padding: '00', '05', '09' give 00:05:09.
  const length = [h, m, s].map((part) => text(part) ?? '').join(':');
  const what = isSender
    ? lookUp('conference.end', '会议已退出，会议时长')
    : values.senderName + lookUp('conference.endTo', '发起的会议已退出，会议时长');
  // Without a `time` the length would be a bare "::", so it is left out.
  return tip.time ? `${what} ${length}` : what;
}

function applyJoinURL(tip: TipItem): string {
  const { values } = contextOf(tip);
  // Nobody may be known to have shared the code. The second text then avoids a gap where the name
  // would stand.
  return values.senderName
    ? lookUp(
        'applyJoinURL',
        '{receiverNames}{countTxt}扫描{senderName}分享的二维码加入了群',
        values,
      )
    : lookUp('applyJoinURLOnly', '{receiverNames}{countTxt}扫描二维码加入了群', values);
}

function updateValidate({ notify }: TipItem): string {
  // Any other value, a missing one included, takes `text3`, so only three keys can come out.
  const kind = notify === '1' || notify === '2' ? notify : '3';
  return lookUp(`updateValidate.text${kind}`, '入群验证模式已调整');
}

function search(tip: TipItem): string {
  const { isReveiver, values } = contextOf(tip);
  // Both keys share one fallback, which works for the user too, since {receiverNames} then holds
  // 你.
  const key = isReveiver ? 'search.self' : 'search.other';
  return lookUp(key, '{receiverNames}通过搜索加入该群', values);
}

const join = says('join', '{senderName}加入了群聊');

/** The text of a tip by its event; `_unkonwn` is for events without an entry. */
export const tipsEvents = table<TextBuilder>({
  // The summary of tips falls back to this entry by its name, so the spelling has to stay the same
  // in both places.
  _unkonwn: () => getText('messagePage.body.typeNull', '未知消息类型'),
  managerTransferOwner: says('managerTransfer', '管理员将{receiverName}指定为该群的群主'),
  accountDelete: says('delete', '该账号已被删除'),
  accountDisable: says('disable', '该账号已停用'),
  notFriend: says('notFriend', '对方不是你的联系人'),
  conferenceEnd,
  conferenceReject: bySender('conference.reject', '对方已拒绝', '已拒绝{senderName}的会议'),
  conferenceCancel: bySender('conference.cancel', '会议已取消', '{senderName}的会议已取消'),
  conferenceTimeout: bySender('conference.timeout', '会议未接通', '{senderName}的会议未接听'),
  create: says('createGroup', '{senderName}创建了一个群聊'),
  updateName: says('updateName', '{senderName}重新命名了群聊名称：{notify}'),
  updateIcon: says('updateIcon', '{senderName}更新了群聊头像'),
  updateAnnounce: says('updateAnnounce', '{senderName}更新群公告'),
  updateValidate,
  invite: says('invite', '{senderName}邀请{receiverNames}{countTxt}加入了群聊'),
  applyJoinURL,
  kick: says('kick', '{senderName}将{receiverNames}{countTxt}移出了群聊'),
  join,
  applyJoinGroup: join,
  leave: says('leave.text', '{senderName}退出了群聊'),
  transferOwner: says('transferOwner', '{senderName}将{receiverName}指定为该群的群主'),
  addManager: says('addManager', '{senderName}将{receiverNames}{countTxt}指定为群管理员'),
  removeManager: says('removeManager', '{senderName}将{receiverNames}{countTxt}指定为普通成员'),
  recallMsg: says('recallMsg', '{senderName}撤回了一条消息'),
  adminDelMsg: says('adminDelMsg', '该条消息已被管理员删除'),
  updateAtAll: switched('atAll', '仅群主和管理员可@所有人'),
  updateGroupOnly: switched('setNameAndAvatar', '仅群主和管理员可修改群名及头像'),
  adminDestroyMsg: says('adminDestroyMsg', '{senderName}销毁了一条消息'),
  stickMessage: says('stickMessage', '{senderName}置顶了一条消息'),
  cancelStickMessage: says('cancelStickMessage', '{senderName}移除了消息置顶'),
  pinMessage: says('pinMessage', '{senderName}标记了一条消息'),
  cancelPinMessage: says('cancelPinMessage', '{senderName}取消了一条消息标记'),
  // The value of `notify` becomes part of the key; the default keeps "undefined" out of it.
  publicGroup: ({ notify = '' }) => lookUp(`publicGroup.text${notify}`, '群公开状态已调整'),
  search,
});
