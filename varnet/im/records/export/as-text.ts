/*
 * Writes messages as plain text, one block for each with an empty line between them, and puts that
 * on the clipboard. A toast then tells whether copying worked.
 */
import dayjs from 'dayjs';
import { getText } from '../../../shared/lang';
import { decodeHTML, messageFormat } from '../../../shared/messages';
import { nameOf } from '../../../shared/records';
import { copyText } from '../../../shared/shared-utils';
import { toast } from '../../../shared/widgets/toast';
import { type KeptMessage, senderOf } from '../kept-messages';

const SUCCESS_SECONDS = 3;
const FAILURE_SECONDS = 5;

/** Who wrote it and when, and below that what it says. */
function blockOf(message: KeptMessage): string {
  // Times are in seconds, while dayjs wants milliseconds: 1000 becomes 1,000,000, which is
  // 00:16:40 UTC on the first day of 1970. The body's ts goes before the record's time; without
  // either, the result is the epoch itself.
  const { msg, time } = message;
  // A damaged message has no time of its own.
  const at = dayjs(Number(msg.r?.ts || time || 0) * 1000).format('YYYY-MM-DD HH:mm:ss');
  return `${at} ${nameOf(senderOf(message), msg.u?.n)}\n${decodeHTML(messageFormat({ msg }).text)}`;
}

export const asText = (messages: readonly KeptMessage[]): string =>
  messages.map(blockOf).join('\n\n');

export async function copyMessages(messages: readonly KeptMessage[]): Promise<void> {
  // A falsy answer from copyText is shown as an error, so the user doesn't paste something old
  // unawares.
  if (await copyText(asText(messages))) {
    const content = getText('export.copied', '已复制到剪切板。');
    toast.success({ content, duration: SUCCESS_SECONDS });
  } else {
    const content = getText('export.notCopied', '未能成功复制，缺少剪切板写入权限。');
    toast.error({ content, duration: FAILURE_SECONDS });
  }
}
