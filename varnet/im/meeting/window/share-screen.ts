import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/read';
import { store } from '../../store';
import { conferenceBase } from '../media/door';
import { askInMeeting } from './ask';

/** Somebody has closed the choice of what to share. */
const CANCELLED = 'NotAllowedError: Permission denied';

export async function toggleScreen(): Promise<void> {
  const media = conferenceBase();
  try {
    if (store.state.conference.pushScreen) await media.stopPushScreen();
    else await media.startPushScreen();
  } catch (failure) {
    const reason = failure || getText('conference.shareFailed', '投屏操作失败。');
    if (String(record(reason).err) === CANCELLED) return;
    await askInMeeting({
      title: getText('conference.tip', '提示'),
      btnType: 'know',
      content: text(record(reason).errMsg) || String(reason),
    });
  }
}
