import { runInAction } from 'mobx';
import ondrel from 'ondrel';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { sendMessageFormat } from '../../shared/messages';
import { bus, companyConfig, loginText, mainAction } from '../../shared/page';
import { getCliId, getCurrTs, isImgFile } from '../../shared/shared-utils';
import type { MessageRecord, MessageSender, SessionRecord } from '../../shared/types';
import { number, record, text } from '../../shared/values/read';
import { store } from '../store';
import { checkSensitivePunishment } from './mute';
import { showNoticeModal } from './notice';
import type { SendRequest } from './types';
import { filterSensitiveWords } from './words';

const SWITCHED_ON = '1';

const isOpen = (sessionId: string): boolean => store.state.session.current === sessionId;

/** The list of messages follows its newest one. */
export function showNewest(sessionId: string, isLate = false): void {
  const isReading = isLate && store.state.message.isReadingBack;
  if (isOpen(sessionId) && !isReading) bus()?.emit('msgListGoBottom');
}

/**
 * The value to send, with unwanted words masked; undefined while the user is muted for such words.
 */
function allowed(request: SendRequest, sessionData: SessionRecord, sid: string): unknown {
  const { messageType, value, file } = request;
  const sensitiveConf = companyConfig().sensitive_conf;
  const isChecked = !file && messageType === ondrel.MESSAGE_TYPE_TEXT;
  if (!isChecked || sensitiveConf?.sensitive_switch !== SWITCHED_ON) return value;

  const names = ['uid', 'cid', 'name', 'deptName'];
  const currLoginInfo = Object.fromEntries(names.map((name) => [name, loginText(name)]));
  const msgText = text(record(value).val) ?? '';
  const time = getCurrTs() * 1000;
  const val = filterSensitiveWords({ msgText, sessionData, time, sid, currLoginInfo });
  const uid = loginText('uid');
  const seconds = checkSensitivePunishment({ uid, sensitiveConf, saybad: val !== msgText });
  if (seconds <= 0) return { ...record(value), val };
  const notice = getText(
    'messagePageBody.default.test4',
    '您因发送敏感词被暂时禁言，请{text}分钟后再试',
    { text: Math.ceil(seconds / 60) },
  );
  showNoticeModal({ content: notice });
  return undefined;
}

/** A picture whose size nobody can tell goes as a file. */
function typeOf({ messageType, value, file }: SendRequest): string {
  if (!file || !isImgFile(file.name)) return messageType;
  const { width, height } = record(value);
  return number(width) * number(height) ? ondrel.MESSAGE_TYPE_IMG : ondrel.MESSAGE_TYPE_FILE;
}

function audienceOf({ id, type }: SessionRecord): string {
  if (type === ondrel.CONVERSATION_TYPE_SINGLE) return '2';
  if (type !== ondrel.CONVERSATION_TYPE_GROUP) return '0';
  return store.state.group.groupInfo.get(id)?.number || '0';
}

function device(): string {
  if (packConfig.isMac) return 'mac';
  return packConfig.isWindows ? 'win' : 'web';
}

const sender = (): MessageSender => ({
  a: loginText('avatarId'),
  n: loginText('name'),
  uid: loginText('uid'),
  cid: loginText('cid'),
  d: device(),
});

function written(request: SendRequest, session: SessionRecord, id: string): MessageRecord {
  const { at, quote, file = null, value } = request;
  const type = typeOf(request);
  const time = getCurrTs();
  const last = store.state.message.messageList.get(session.id)?.at(-1);
  const message = sendMessageFormat({
    messageType: type,
    value,
    quote,
    data: {
      clientId: id,
      serverId: id,
      time,
      msgOrder: text(last?.order),
      fromId: session.toUid,
      toUid: session.fromId,
      groupId: '0',
      isCall: '',
      modifyId: '',
      modifyStatus: '',
      userNumber: audienceOf(session),
      readNumber: '1',
      r: { type, ts: time },
      u: sender(),
      at: at && [...at],
    },
  });
  const isUploaded = file !== null || type === ondrel.MESSAGE_TYPE_MIXED;
  return {
    ...message,
    noFriends: false,
    file,
    isImg: file && type === ondrel.MESSAGE_TYPE_IMG,
    progressBar: 0,
    ...(isUploaded ? { uploadLoading: true } : { sendLoading: true }),
  };
}

/** In the same action, so that the list of conversations and the message move in one frame. */
function show(session: SessionRecord, id: string, message: MessageRecord, isLate?: boolean): void {
  const { message: messages, session: sessions } = store.action;
  const time = number(message.time);
  const isSeen = isOpen(session.id) && mainAction()?.mainInfo.currNavIsMsg();
  runInAction(() => {
    sessions.mergeSesInfo(session.id, {
      noFriends: false,
      msg: message.msg,
      updateTime: String(time),
      sortWeight: time,
    });
    // By answering, the user has read the messages before.
    if (isSeen && session.mark > 0) {
      sessions.updateSessionUnreadNum({ id: session.id, type: session.type });
    }
    messages.messageUpdate(id, message);
    messages.messageListUpdate(session.id, { clientId: id, time: String(time), id });
  });
  showNewest(session.id, isLate);
}

/**
 * Puts a message into the conversation at once, whatever the server does. Answers its id, or
 * undefined if the conversation is unknown or the user is muted.
 */
export function echo(request: SendRequest): string | undefined {
  const { sessionId } = request;
  const session = store.state.session.sessionInfo.get(sessionId);
  if (!session) return undefined;
  const id = getCliId();
  const value = allowed(request, session, id);
  if (value === undefined) return undefined;

  const isUnknown = !store.state.message.messageList.has(sessionId);
  show(session, id, written({ ...request, value }, session, id), request.isLate);
  // The earlier messages are loaded now, and appear above the new one.
  if (isUnknown && number(session.maxServerId)) {
    void store.action.message.getFirstPageMsgs({ id: sessionId, type: session.type });
  }
  return id;
}

/** Only "0" is a no: a missing flag means that nobody knows. */
const isNo = (flag: unknown): boolean => text(flag) === '0';

/** Somebody of another organisation who is no contact (any more). */
export function isStranger(sessionId: string): boolean {
  const { type, isExternalUser, isOneCompany } =
    store.state.session.sessionInfo.get(sessionId) ?? {};
  return type === ondrel.CONVERSATION_TYPE_SINGLE && isNo(isExternalUser) && isNo(isOneCompany);
}
