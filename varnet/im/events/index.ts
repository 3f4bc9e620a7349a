import { im } from '../../shared/event-names';
import { bus, loginText } from '../../shared/page';
import type { SideIframe } from '../message-view/links/state';
import { openOrCreateSession } from '../opener';
import type { pickers } from '../pickers';
import { store } from '../store';
import { goToNextUnread } from './next-unread';

/** A message that only this client shows. */
interface LocalTips {
  value: { event: string; sender: { name: string; uid: string }; uid: string };
  sessionId: string;
  messageType: string;
  notToServer: true;
}

/** What other parts of the messages do when an event asks for it. Whatever isn't there yet isn't listened for. */
export interface EventParts extends Omit<typeof pickers, 'forwardMessage' | 'chooseAny'> {
  addContact?(): void;
  setSideIframe?(change: Partial<SideIframe>): void;
  sendMessages?(message: LocalTips): unknown;
}

const TIPS = '11';
/** What has become of an account, by its new status. */
const ENDS: Readonly<Record<string, string>> = { 0: 'accountDisable', 2: 'accountDelete' };

const markExternal =
  (isExternalUser: '0' | '1') =>
  ({ id }: { id: string }): void => {
    store.action.session.mergeSesInfo(id, { isExternalUser });
    store.action.contact.setExternal(id, isExternalUser);
  };

/** Says in the open conversation that nobody is there any more. */
const tellAccountEnd =
  (sendMessages: NonNullable<EventParts['sendMessages']>) =>
  ({ uid: id, status }: { uid: string; status: string }): void => {
    const event = ENDS[status];
    const { current, sessionInfo } = store.state.session;
    if (!event || id !== current || !sessionInfo.has(id)) return;
    const self = loginText('uid');
    const value = { event, sender: { name: loginText('name'), uid: self }, uid: self };
    sendMessages({ value, sessionId: id, messageType: TIPS, notToServer: true });
  };

/** Offers the messages' services to the other modules, for as long as the page lives. */
export function initImEvents(parts: EventParts = {}): void {
  const { sendMessages, ...others } = parts;
  bus()?.listen({
    [im.addExternalUser]: markExternal('1'),
    [im.deleteExternalUser]: markExternal('0'),
    [im.createSession]: openOrCreateSession,
    [im.goFristSeesion]: goToNextUnread,
    [im.mycollection]: () => store.action.collection.showCollection(true),
  });
  if (sendMessages) bus()?.on(im.userDisable, tellAccountEnd(sendMessages));
  if (others.sendCard) bus()?.on(im.sendCardMessage, others.sendCard);
  if (others.createGroup) bus()?.on(im.createGroup, others.createGroup);
  if (others.addContact) bus()?.on(im.addContact, others.addContact);
  if (others.setGroupMain) bus()?.on(im.setGroupMain, others.setGroupMain);
  if (others.setGroupAdmin) bus()?.on(im.setGroupAdmin, others.setGroupAdmin);
  if (others.addGroupMember) bus()?.on(im.addGroupMember, others.addGroupMember);
  if (others.setSideIframe) bus()?.on(im.setSideIframe, others.setSideIframe);
}
