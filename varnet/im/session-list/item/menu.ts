/*
 * Builds the menu of one conversation as three groups of entries, from the row as it stands at the
 * time of the call. For each switch, a flag picks the title and the value to send, and the click
 * hands that value to the store or to `train`. Nothing here writes to the row, so a second menu
 * shows the new state only once the record has changed.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import type { RightMenuItem } from '../../../shared/widgets/right-menus';
import { store } from '../../store';
import type { SessionView } from '../../store/views';
import { showSetConvClassModal } from '../classes/set-dialog';

/**
 * Flags may arrive as text, and '0' is truthy in JavaScript, so the number is checked too: '0', 0,
 * '' and undefined give false, '1' gives true.
 */
const isSet = (value: unknown): boolean => Boolean(value) && Number(value) !== 0;

/** A menu entry that switches something on if it is off, and off if it is on. */
const toggle = (
  isOn: boolean,
  [on, off]: readonly [string, string],
  change: (value: '0' | '1') => unknown,
): RightMenuItem => ({
  title: isOn ? off : on,
  onClick: () => void change(isOn ? '0' : '1'),
});

/** What can be done with a conversation. Its record changes when the server tells of it. */
export function sessionMenu({ id, type, isTop, isCall, mark }: SessionView): RightMenuItem[][] {
  const { session } = store.action;
  const train = mainAction()?.msgTrain;
  // Only a muted group can be folded. `train` stands last so that its presence is part of the
  // condition, which lets the entry below use it without another check.
  const isFoldable = type === ondrel.CONVERSATION_TYPE_GROUP && isSet(isCall) && train;
  return [
    [
      toggle(
        isSet(isTop),
        [getText('sessionList.pin', '聊天置顶'), getText('sessionList.unpin', '取消置顶')],
        (value) => session.messageIsTop(id, value),
      ),
      toggle(
        isSet(mark),
        [
          getText('sessionList.markUnread', '标为未读'),
          getText('sessionList.markRead', '标为已读'),
        ],
        (value) => session.updateSessionUnreadNum({ id, type, num: Number(value) }),
      ),
      toggle(
        isSet(isCall),
        [getText('sessionList.mute', '消息免打扰'), getText('sessionList.unmute', '关闭免打扰')],
        (value) => session.messageIsCall(id, value),
      ),
      ...(isFoldable
        ? [
            toggle(
              train.hasFoldGid(id),
              [
                getText('sessionList.fold', '折叠该群聊'),
                getText('sessionList.unfold', '取消折叠该群'),
              ],
              (value) => train.updateFoldGroupIds(value === '1' ? 'add' : 'del', id),
            ),
          ]
        : []),
    ],
    [
      {
        title: getText('sessionList.remove', '移除会话'),
        onClick: () => void session.deleteSession(id),
      },
    ],
    [
      {
        title: getText('convClass.set', '设置分组'),
        onClick: () => showSetConvClassModal({ sesId: id }),
      },
    ],
  ];
}
