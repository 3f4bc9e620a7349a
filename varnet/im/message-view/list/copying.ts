import { decodeHTML, messageFormat } from '../../../shared/messages';
import { dateFormat } from '../../../shared/shared-utils';
import type { MessageRecord } from '../../../shared/types';
import { REST } from '../bubbles/written';
import { nameOfSender } from '../frame/sender-line';
import { isChanging } from './changed';

export interface DrawnMessage {
  message: Readonly<MessageRecord>;
  element: HTMLElement;
}

/** The selected part of an element. */
function partOf(element: Element, selection: Selection): DocumentFragment {
  const part = selection.getRangeAt(0).cloneRange();
  if (!element.contains(part.startContainer)) part.setStart(element, 0);
  if (!element.contains(part.endContainer)) part.setEnd(element, element.childNodes.length);
  return part.cloneContents();
}

function textOf(part: DocumentFragment): string {
  const copy = part.cloneNode(true) as DocumentFragment;
  for (const line of copy.querySelectorAll('br')) line.replaceWith('\n');
  for (const picture of copy.querySelectorAll('img')) picture.replaceWith(picture.alt);
  return copy.textContent;
}

interface Copy {
  /** Who has written it, and when. Notices have nobody. */
  head: string;
  text: string;
  part: Node;
}

/** The selected part of a message's text, or the summary of a card or file. */
function copyOf({ message, element }: DrawnMessage, selection: Selection): Copy {
  const isNotice = element.querySelector('.msg-sender') === null;
  const time = dateFormat(Number(message.time) * 1000, 1);
  const head = isNotice ? '' : `${nameOfSender(message)} ${time}\n`;
  const whole = decodeHTML(messageFormat({ msg: message.msg }).text).trim();
  const content = element.querySelector('.msg-copy-el');
  if (!content) return { head, text: whole, part: new Text(whole) };
  const part = partOf(content, selection);
  if (!selection.containsNode(content)) return { head, text: textOf(part).trim(), part };
  // Not all of it may be drawn.
  const hasRest = isChanging(message.serverId) || content.querySelector(`.${REST}`) !== null;
  return { head, text: whole, part: hasRest ? new Text(whole) : part };
}

/** Copies several selected messages, each with who has written it and when. Of a single one the browser knows what is selected. */
export function copyMessages(event: ClipboardEvent, drawn: readonly DrawnMessage[]): void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  const isSelected = ({ element }: DrawnMessage) =>
    selection.containsNode(element, true) && element.checkVisibility();
  const selected = drawn.filter(isSelected);
  if (selected.length < 2) return;
  // A selection that begins below a message includes it, without any of its text.
  const copies = selected.map((one) => copyOf(one, selection)).filter(({ text }) => text !== '');
  const box = document.createElement('div');
  for (const { head, part } of copies) {
    const paragraph = document.createElement('div');
    paragraph.append(head, ...(head ? [document.createElement('br')] : []), part);
    box.append(paragraph);
  }
  const text = copies.map((one) => one.head + one.text).join('\n\n');
  event.clipboardData?.setData('text/plain', text);
  event.clipboardData?.setData('text/html', box.innerHTML);
  event.preventDefault();
}
