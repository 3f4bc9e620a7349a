import { action } from 'mobx';
import ondrel from 'ondrel';
import { isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { mainAction } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';
import { toast } from '../../../shared/widgets/toast';
import { io } from '../io';
import type { States } from '../states';
import type { ListSync } from './sync';

const TIP_SECONDS = 3;

type Choice = '0' | '1';

/** By their names in the record, what the server calls them. */
const SETTINGS = { isCall: 'msg_setting', isTop: 'sticky' } as const satisfies {
  [Field in keyof SessionRecord]?: string;
};

/** What the server keeps for a conversation. The record changes when the server's notice comes. */
export function sessionSettings(
  { session: state }: Pick<States, 'session'>,
  { getOnlySession }: Pick<ListSync, 'getOnlySession'>,
) {
  const change = changes();

  async function set(id: string, field: keyof typeof SETTINGS, value: Choice) {
    const answer = await change(
      `${field} ${id}`,
      () => io().sessionList.GoUpSessionSetting({ chat_id: id, [SETTINGS[field]]: value }),
      {
        ask: () => getOnlySession({ sessionId: id }),
        isDone: () => state.sessionInfo.get(id)?.[field] === value,
      },
    );
    // Without a message, the user wouldn't know why nothing has changed.
    if (!isResSuccess(answer)) {
      toast.error({ content: reasonOf(answer), duration: TIP_SECONDS });
    }
    return answer;
  }

  return {
    messageIsCall: action('设置消息免打扰', async (id: string, msg_setting: Choice) => {
      const answer = await set(id, 'isCall', msg_setting);
      const isGroup = state.sessionInfo.get(id)?.type === ondrel.CONVERSATION_TYPE_GROUP;
      // Only a group that doesn't disturb can be folded.
      if (isGroup && msg_setting === '0' && isResSuccess(answer)) {
        void mainAction()?.msgTrain.updateFoldGroupIds('del', id);
      }
      return answer;
    }),

    messageIsTop: action('设置会话置顶', (id: string, sticky: Choice) => set(id, 'isTop', sticky)),

    botReport: action('机器人会话打开打点', (bot_id: string) =>
      io().sessionList.GoBotReport({ bot_id }),
    ),
  };
}
