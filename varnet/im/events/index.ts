import { bus, loginText } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { addContact } from '../add-contact';
import { openOrCreateSession } from '../opener';
import { addGroupMember, createGroup, sendCard, setGroupAdmin, setGroupMain } from '../pickers';
import { sendMessages } from '../send';
import { store } from '../store';
import { goToNextUnread } from './next-unread';

const TIPS = '11';
/** What has become of an account, by its new status. */
const ENDS: Readonly<Record<string, string>> = { 0: 'accountDisable', 2: 'accountDelete' };

const markExternal =
  (isExternalUser: '0' | '1') =>
  ({ id }: { id: string }): void => {
    store.action.session.mergeSesInfo(id, { isExternalUser });
    store.action.contact.setExternal(id, isExternalUser);
  };

/** Adds a tip to the open conversation when the other person's account was disabled or deleted. */
function tellAccountEnd({ uid: id, status }: { uid: string; status: string }): void {
  const event = ENDS[status];
  const { current, sessionInfo } = store.state.session;
  if (!event || id !== current || !sessionInfo.has(id)) return;
  const self = loginText('uid');
  const value = { event, sender: { name: loginText('name'), uid: self }, uid: self };
  void sendMessages({ value, sessionId: id, messageType: TIPS, notToServer: true });
}

/** Offers the messages' services to the other modules, for as long as the page lives. */
export function listenToModules(): void {
  bus()?.listen({
    [im.addExternalUser]: markExternal('1'),
    [im.deleteExternalUser]: markExternal('0'),
    [im.createSession]: openOrCreateSession,
    [im.goFristSeesion]: goToNextUnread,
    [im.userDisable]: tellAccountEnd,
    [im.sendCardMessage]: sendCard,
    [im.createGroup]: createGroup,
    [im.addContact]: addContact,
    [im.setGroupMain]: setGroupMain,
    [im.setGroupAdmin]: setGroupAdmin,
    [im.addGroupMember]: addGroupMember,
    [im.setSideIframe]: store.action.additional.setSideIframe,
    [im.mycollection]: () => store.action.collection.showCollection(true),
  });
}
