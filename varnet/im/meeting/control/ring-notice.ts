import { reaction } from 'mobx';
import { mainState } from '../../../shared/page';
import { store } from '../../store';
import { getAvatarUrl } from '../../store/views/avatar';
import { invitationIn } from './invited';

/** Marks the line in the message box, where it stands among the conversations. */
const ORIGIN = 'conference';

/** The popup alone takes the answer, so that a click has only to bring the window back. */
const onClick = (): void => {};

function tell(tag: string): void {
  const { conference } = store.state;
  const { inviter, name, hint } = invitationIn(conference);
  const avatarUrl = getAvatarUrl('', inviter?.avatar_url, inviter?.uid);
  void window.__zxDesktop__?.sendNotify({
    tag,
    title: name,
    body: hint,
    avatarUrl,
    onClick,
    isLasting: true,
  });
  const line = { icon: avatarUrl, name, msg: hint, count: 1, ts: Date.now(), onClick };
  // The key begins like that of a conversation with one person, so that the message box shows a
  // person's picture.
  window.__zxDesktop__?.setMsgBoxConversations([{ key: `ses_1_${tag}`, ...line }], ORIGIN);
}

function withdraw(tag: string): void {
  window.__zxDesktop__?.killNotify(tag);
  window.__zxDesktop__?.setMsgBoxConversations([], ORIGIN);
}

const isAway = (): boolean => mainState()?.mainInfo.isInactive === true;

/** Says on the desktop that somebody calls while nobody looks at the window, until the result is called. */
export function announceCall(): () => void {
  const tag = `${ORIGIN}_${store.state.conference.roomId}`;
  if (isAway()) tell(tag);
  const stop = reaction(isAway, (away) => (away ? tell(tag) : withdraw(tag)));
  return () => {
    stop();
    if (isAway()) withdraw(tag);
  };
}
