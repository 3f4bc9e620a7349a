/*
 * Lists conversations in a small window, one button for each. The host sends the whole list each
 * time, and it replaces the rows there. A click on a row reports the key of its conversation, and
 * the footer button empties the list and tells the host to stop the flashing.
 */
import './index.css';
import type { MsgBoxConversation } from '../../channel';
import type { MsgboxAPI } from '../../pageinit/msgbox';
import { drawIcon, element, find } from '../dom';
import { speak } from './speech';

declare global {
  interface Window {
    msgboxAPI: MsgboxAPI;
  }
}

const { msgboxAPI } = window;
const list = find('ul');
/** A tooltip breaks no line by itself, and a summary may be long. */
const TOOLTIP_LINE = /.{1,15}/gsu;

/** The built-in pictures, by the beginning of the key. */
const ICONS: Record<string, string> = { ses_1: 'person', ses_2: 'group' };

function picture({ key, icon, count }: MsgBoxConversation): HTMLElement {
  const name = ICONS[key.slice(0, 5)] ?? 'app';
  const box = element('span', `picture ${name}`);
  const blank = element('span', 'blank');
  drawIcon(blank, name);
  // The built-in picture is drawn in either case, so that it can step in when the icon fails to
  // load.
  if (icon) {
    const image = Object.assign(new Image(), { src: icon, alt: '' });
    image.addEventListener('error', () => image.replaceWith(blank));
    box.append(image);
  } else {
    box.append(blank);
  }
  // 99 shows as it is, 100 as `99+`.
  box.append(element('span', 'mark', count > 99 ? '99+' : `${count}`));
  return box;
}

function row(conversation: MsgBoxConversation): HTMLElement {
  const summary = conversation.msg.replace(/[ \r\n]+/g, ' ');
  const button = element('button', 'row');
  // 40 characters give lines of 15, 15 and 10. An empty summary matches nothing, and leaves the
  // tooltip empty.
  button.title = summary.match(TOOLTIP_LINE)?.join('\n') ?? '';
  const texts = element('span', 'texts');
  texts.append(element('span', 'name', conversation.name), element('span', 'summary', summary));
  button.append(picture(conversation), texts);
  button.addEventListener('click', () => msgboxAPI.clickConversation(conversation.key));
  const item = document.createElement('li');
  item.append(button);
  return item;
}

msgboxAPI.languageChange(speak);
msgboxAPI.setConversations((conversations) => list.replaceChildren(...conversations.map(row)));
find('footer button').addEventListener('click', () => {
  list.replaceChildren();
  msgboxAPI.closeAvatarFlash();
});
