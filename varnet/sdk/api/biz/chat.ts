/*
 * Lets apps open a conversation, have the user pick one, and share a link. Opening is an event on
 * the page's bus and gives no answer. The other two hand a callback to the messaging services and
 * return a promise that this callback resolves; without those services they answer with an error
 * at once. The exported group wraps each handler with who may call it and what it opens.
 */
import { getText } from '../../../shared/lang';
import { bus, imServices } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { record, text } from '../../../shared/values/read';
import { anyone, type Group, type Handler, organisation } from '../types';
import { isOn } from './switches';

const NOT_READY = 'Pellin运行时错误';

/**
 * Kinds that an app may ask for; another value of lastConvType, or none, becomes 'singleAndGroup'.
 */
const RECENT = ['singleAndGroup', 'single', 'any'];

const toConversation: Handler = (data) => {
  const { chatId, id, account, type, invite_uid, msgId, message_id } = record(data);
  bus()?.emit(im.createSession, {
    sessionId: text(chatId) || text(id),
    account: text(account),
    type: text(type),
    invite_uid: text(invite_uid),
    serverId: text(msgId) || text(message_id),
  });
};

const pickConversation: Handler = (data) => {
  const services = imServices();
  if (!services) return { _code: '-110', errmsg: NOT_READY };
  return new Promise((resolve) => {
    const { lastConvType, title, searchShow, multiple, ...others } = record(data);
    const { deptSelectable, deptFlat2Users } = others;
    const depts = { selectDept: isOn(deptSelectable), props: { isCheckedShow: false } };
    const lists = { selectDept: false, props: { isCheckedShow: false } };
    const recent = RECENT.find((kind) => kind === lastConvType) ?? 'singleAndGroup';
    // The app's remaining fields come first so that the ones set here win: an app can't replace
    // type or onCallback, and the promise stays tied to this dialog.
    services.chooseAny({
      ...others,
      type: 'conversation',
      title: text(title) || getText('chooseAny.conversation', '选择会话'),
      searchShow: searchShow === undefined || Boolean(searchShow),
      multiple: Boolean(multiple),
      deptFlat2Users: isOn(deptFlat2Users),
      corpNodeConf: depts,
      deptNodeConf: depts,
      exteNodeConf: lists,
      groupNodeConf: lists,
      lastConvConf: { type: recent, isCheckedShow: false },
      onCallback: (result) => resolve({ errCode: 0, errMsg: result.buttonType, data: result }),
    });
  });
};

const shareLink: Handler = (data) => {
  const { title, url, icon, content } = record(data);
  const link = { key: 'link', title: text(title), url: text(url) };
  // Checked before the services, so a link without title or url gets this answer even while they
  // aren't ready.
  if (!link.title || !link.url) {
    return { errCode: -1, errMsg: '要分享的链接 title、url 不能为空！' };
  }
  const services = imServices();
  if (!services) return { _code: '-110', errmsg: NOT_READY };
  return new Promise((resolve) => {
    const item = { ...link, icon: text(icon) ?? '', content: text(content) ?? '' };
    services.forwardMessage({
      title: getText('messageForward.link', '分享链接'),
      messages: [{ r: { type: '8' }, client_dt: [item] }],
      onCallback: (isSent) =>
        resolve(isSent ? { errCode: 0, errMsg: 'ok' } : { errCode: -1, errMsg: 'cancel' }),
    });
  });
};

export const chat: Group = {
  toConversation: anyone(toConversation, { opens: 'view' }),
  pickConversation: organisation(pickConversation, { opens: 'dialog' }),
  shareLink: anyone(shareLink, { opens: 'dialog' }),
};
