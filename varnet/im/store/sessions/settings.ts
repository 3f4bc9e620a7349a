import { action } from 'mobx';
import ondrel from 'ondrel';
import { isResSuccess } from '../../../shared/answer';
import { mainAction } from '../../../shared/page';
import { io } from '../io';
import type { States } from '../states';

/** What the server keeps for a conversation. The record changes when the server's notice comes. */
export const sessionSettings = ({ session: state }: Pick<States, 'session'>) => ({
  messageIsCall: action('设置消息免打扰', async (id: string, value: '0' | '1') => {
    const answer = await io().sessionList.GoUpSessionSetting({ chat_id: id, msg_setting: value });
    const isGroup = state.sessionInfo.get(id)?.type === ondrel.CONVERSATION_TYPE_GROUP;
    // Only a group that doesn't disturb can be folded.
    if (isGroup && value === '0' && isResSuccess(answer)) {
      void mainAction()?.msgTrain.updateFoldGroupIds('del', id);
    }
    return answer;
  }),

  messageIsTop: action('设置会话置顶', (id: string, value: '0' | '1') =>
    io().sessionList.GoUpSessionSetting({ chat_id: id, sticky: value }),
  ),

  botReport: action('机器人会话打开打点', (bot_id: string) =>
    io().sessionList.GoBotReport({ bot_id }),
  ),
});
