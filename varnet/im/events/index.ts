import { im } from '../../shared/event-names';
import { bus, loginText } from '../../shared/page';
import { record, text } from '../../shared/read';
import { openOrCreateSession, type SessionRequest } from '../opener';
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
  addContact?(options: unknown): void;
  setSideIframe?(options: unknown): void;
  sendMessages?(message: LocalTips): unknown;
}

const TIPS = '11';
/** What has become of an account, by its new status. */
const ENDS: Readonly<Record<string, string>> = { 0: 'accountDisable', 2: 'accountDelete' };

const markExternal =
  (isExternalUser: '0' | '1') =>
  (payload: unknown): void => {
    const id = text(record(payload).id);
    if (!id) return;
    store.action.session.mergeSesInfo(id, { isExternalUser });
    store.action.contact.setExternal(id, isExternalUser);
  };

/** Says in the open conversation that nobody is there any more. */
const tellAccountEnd =
  (sendMessages: NonNullable<EventParts['sendMessages']>) =>
  (payload: unknown): void => {
    const { uid, status } = record(payload);
    const id = text(uid);
    const event = ENDS[text(status) ?? ''];
    const { current, sessionInfo } = store.state.session;
    if (!event || !id || id !== current || !sessionInfo.has(id)) return;
    const self = loginText('uid');
    const value = { event, sender: { name: loginText('name'), uid: self }, uid: self };
    sendMessages({ value, sessionId: id, messageType: TIPS, notToServer: true });
  };

interface Listener {
  /** Gets what its event carries, which is typed with the names of the events alone. */
  hear(payload: unknown): unknown;
}

/** Offers the messages' services to the other modules, for as long as the page lives. */
export function initImEvents(parts: EventParts = {}): void {
  const handlers: Record<string, Listener['hear'] | undefined> = {
    [im.addExternalUser]: markExternal('1'),
    [im.deleteExternalUser]: markExternal('0'),
    [im.createSession]: (request) => openOrCreateSession(record(request) as SessionRequest),
    [im.goFristSeesion]: goToNextUnread,
    [im.userDisable]: parts.sendMessages && tellAccountEnd(parts.sendMessages),
    [im.sendCardMessage]: parts.sendCard,
    [im.createGroup]: parts.createGroup,
    [im.addContact]: parts.addContact,
    [im.setGroupMain]: parts.setGroupMain,
    [im.setGroupAdmin]: parts.setGroupAdmin,
    [im.addGroupMember]: parts.addGroupMember,
    [im.setSideIframe]: parts.setSideIframe,
    [im.mycollection]: () => store.action.collection.showCollection(true),
  };
  for (const [event, handler] of Object.entries(handlers)) {
    if (handler) bus()?.on(event, handler);
  }
}
