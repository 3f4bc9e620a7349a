/*
 * Asks before a meeting is left, and calls `leave` only if the answer is 'enter'.
 */
import { getText } from '../../../shared/lang';
import { askInMeeting } from './ask';

export async function askToLeave(leave: () => void): Promise<void> {
  const answer = await askInMeeting({
    title: getText('conference.title1', '关闭会议'),
    content: getText('conference.content', '确定退出会议吗？'),
    btnType: 'danger',
  });
  if (answer === 'enter') leave();
}
