import { loginText, mainAction, mainState } from '../../shared/page';
import { text } from '../../shared/read';
import type { MessageRecord } from '../../shared/types';
import { store } from '../store';

/** The server knows who sent a message. The body only says what the sender's client wrote. */
export function senderOf({ fromId = '', msg }: MessageRecord): string {
  return Number(fromId) > 0 ? fromId : (text(msg.u?.uid) ?? '');
}

interface Shown {
  name?: string;
  avatar?: string;
  avatarUrl?: string;
}

/** What has changed about a person; the address of a new picture is found when somebody looks at it. */
function changed(known: Shown | undefined, name: string, avatar: string) {
  if (!known || (known.name === name && known.avatar === avatar)) return undefined;
  return { avatarUrl: known.avatar === avatar ? (known.avatarUrl ?? '') : '' };
}

function refresh(uid: string, name: string, avatar: string): void {
  const session = store.state.session.sessionInfo.get(uid);
  const inList = changed(session && { ...session, name: session.title }, name, avatar);
  if (inList) store.action.session.mergeSesInfo(uid, { title: name, avatar, ...inList });

  const inPeople = changed(mainState()?.userInfo.userInfo.get(uid), name, avatar);
  if (inPeople) {
    const data = { name, avatar, avatarId: avatar, ...inPeople };
    mainAction()?.userInfo.learn(uid, data);
  }
  if (uid === loginText('uid') && avatar !== loginText('avatarId')) {
    mainAction()?.loginInfo.update({ name, avatarId: avatar, avatarUrl: '' });
  }
}

/** Messages tell what their senders are called now and look like, each of its own sender alone. */
export function refreshSenders(messages: readonly MessageRecord[]): void {
  const newest = new Map(messages.map((message) => [senderOf(message), message]));
  for (const [uid, { msg }] of newest) {
    const { uid: written, a, n } = msg.u ?? {};
    const [avatar, name] = [text(a), text(n)];
    if (uid && uid === written && avatar && name) refresh(uid, name, avatar);
  }
}
