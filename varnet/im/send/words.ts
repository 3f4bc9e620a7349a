import { getText } from '../../shared/lang';
import { decodeHTML, escapeText } from '../../shared/messages';
import { mainAction, mainState } from '../../shared/page';
import type { SessionRecord } from '../../shared/types';
import type { Rec } from '../../shared/values/read';
import { showNoticeModal } from './notice';

interface WrittenText {
  /** As it is sent: with "&", "<" and ">" escaped. */
  msgText: string;
  sessionData: SessionRecord;
  /** Milliseconds. */
  time: number;
  /** The client's id of the message. */
  sid: string;
  currLoginInfo: Rec;
}

/** Tells the organisation who wanted to write what to whom. */
function report(written: WrittenText, words: string[]): void {
  const { msgText, sessionData, time, sid, currLoginInfo } = written;
  const { cid, uid, name, deptName } = currLoginInfo;
  void mainAction()?.mainInfo.updateSensitive({
    // The organisation counts types of conversations from 0, the client from 1.
    business_type: Number(sessionData.type) - 1,
    sensitive_time: Math.floor(time / 1000),
    sender_cid: cid,
    sender_uid: uid,
    sender_name: name,
    sender_depts: [deptName],
    sensitive_list: words,
    extra_info: {
      msg_id: sid,
      msg_origin_content: msgText,
      fid: '',
      receiver_id: sessionData.id,
      receiver_name: sessionData.title,
    },
  });
}

/**
 * The text with stars in place of the words that the organisation doesn't want. They are looked for in
 * what the user has written: "amp" is no part of an "&".
 */
export function filterSensitiveWords(written: WrittenText): string {
  const unwanted = mainState()?.mainInfo.badWordsRegExp;
  if (!unwanted) return written.msgText;
  const found: string[] = [];
  const masked = decodeHTML(written.msgText).replace(unwanted, (word) => {
    found.push(word);
    return '*'.repeat(word.length);
  });
  if (found.length === 0) return written.msgText;
  const notice = getText('messagePageBody.default.text3', '您的消息包含敏感词，敏感词将以“*”代替');
  showNoticeModal({ content: notice });
  report(written, found);
  return escapeText(masked);
}
