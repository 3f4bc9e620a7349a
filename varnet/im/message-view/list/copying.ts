import { decodeHTML, messageFormat } from '../../../shared/messages';
import { dateFormat } from '../../../shared/shared-utils';
import type { MessageRecord } from '../../../shared/types';
import { nameOfSender } from '../frame/sender-line';

export interface DrawnMessage {
  message: Readonly<MessageRecord>;
  element: HTMLElement;
}

/** What a message says, without who has written it and what others have answered with. */
const contentOf = (element: HTMLElement): Element | null =>
  element.querySelector('.msg-copy-el') ?? element.querySelector('.msg-info');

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
  return copy.textContent ?? '';
}

/** A message that is selected as a whole reads as in a summary; of another one, what is selected. */
function copyOf({ message, element }: DrawnMessage, selection: Selection) {
  const whole = decodeHTML(messageFormat({ msg: message.msg }).text);
  const content = contentOf(element);
  if (!content) return { text: whole, part: new Text(whole) };
  const part = partOf(content, selection);
  const said = selection.containsNode(content) ? whole : textOf(part);
  const head = `${nameOfSender(message)} ${dateFormat(Number(message.time) * 1000, 1)}`;
  return said.trim() ? { text: `${head}\n${said}`, head, part } : undefined;
}

/** Copies several selected messages, each with who has written it and when. Of a single one the browser knows what is selected. */
export function copyMessages(event: ClipboardEvent, drawn: readonly DrawnMessage[]): void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  const isSelected = ({ element }: DrawnMessage) =>
    selection.containsNode(element, true) && element.checkVisibility();
  const selected = drawn.filter(isSelected);
  const copies = selected.flatMap((one) => copyOf(one, selection) ?? []);
  if (selected.length < 2 || copies.length === 0) return;
  const box = document.createElement('div');
  for (const { head, part } of copies) {
    const paragraph = document.createElement('div');
    if (head) paragraph.append(head, document.createElement('br'));
    paragraph.append(part);
    box.append(paragraph);
  }
  event.clipboardData?.setData('text/plain', copies.map(({ text }) => text).join('\n\n'));
  event.clipboardData?.setData('text/html', box.innerHTML);
  event.preventDefault();
}
