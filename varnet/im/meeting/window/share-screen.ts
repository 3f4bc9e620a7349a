/*
 * Starts or stops sharing the screen, whichever the stored `pushScreen` calls for, and tells the
 * user in a dialog when that fails, unless the failure is only a cancelled choice.
 */
import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/values/read';
import { store } from '../../store';
import { conferenceBase } from '../media/door';
import { askInMeeting } from './ask';

/** Somebody has closed the choice of what to share: the client's own, or that of a browser. */
const CANCELLED = [
  'NotAllowedError: Permission denied',
  'NotAllowedError: Permission denied by user',
];

export async function toggleScreen(): Promise<void> {
  const media = conferenceBase();
  try {
    if (store.state.conference.pushScreen) await media.stopPushScreen();
    else await media.startPushScreen();
  } catch (failure) {
    // The fallback text covers a rejection with an empty value, so that the dialog below still has
    // something to show.
    const reason = failure || getText('conference.shareFailed', '投屏操作失败。');
    if (CANCELLED.includes(String(record(reason).err))) return;
    await askInMeeting({
      title: getText('conference.tip', '提示'),
      btnType: 'know',
      content: text(record(reason).errMsg) || String(reason),
    });
  }
}
