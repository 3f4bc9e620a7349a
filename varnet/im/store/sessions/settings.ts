import { action } from 'mobx';
import ondrel from 'ondrel';
import { isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { mainAction } from '../../../shared/page';
import { toast } from '../../../shared/widgets/toast';
import { io } from '../io';
import type { States } from '../states';

const TIP_SECONDS = 3;

/** Without a word nobody would know why nothing happens. */
function tellFailure<Answer>(answer: Answer): Answer {
  if (!isResSuccess(answer)) {
    toast.error({ content: reasonOf(answer), duration: TIP_SECONDS });
  }
  return answer;
}

/** What the server keeps for a conversation. The record changes when the server's notice comes. */
export const sessionSettings = ({ session: state }: Pick<States, 'session'>) => ({
  messageIsCall: action('设置消息免打扰', async (id: string, msg_setting: '0' | '1') => {
    const answer = await io().sessionList.GoUpSessionSetting({ chat_id: id, msg_setting });
    const isGroup = state.sessionInfo.get(id)?.type === ondrel.CONVERSATION_TYPE_GROUP;
    // Only a group that doesn't disturb can be folded.
    if (isGroup && msg_setting === '0' && isResSuccess(answer)) {
      void mainAction()?.msgTrain.updateFoldGroupIds('del', id);
    }
    return tellFailure(answer);
  }),

  messageIsTop: action('设置会话置顶', async (id: string, sticky: '0' | '1') =>
    tellFailure(await io().sessionList.GoUpSessionSetting({ chat_id: id, sticky })),
  ),

  botReport: action('机器人会话打开打点', (bot_id: string) =>
    io().sessionList.GoBotReport({ bot_id }),
  ),
});
