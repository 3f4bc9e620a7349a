import './message-html.css';

export { codeRegStr, type EmojiMap, emojiRegStr } from './convert';
export {
  decodeHTML,
  encodeHTML,
  encodeRegx,
  escapeText,
  htmlFilterKeys,
  unkonwnMsg,
} from './escape';
export { imgMark2HTML, imgMark2Text } from './illustrations';
export { innerHtml } from './inner-html';
export { getHighKws, highlightMsgHtmlKeyword } from './keywords';
export { MENTION_END } from './mention-end';
export { Mentions, mentionedIn } from './mentions';
export { forgetHtml, msgTxt2html } from './msg-txt-to-html';
