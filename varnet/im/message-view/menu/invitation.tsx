/*
 * Shows a dialog with a link that leads into a conversation and to one message in it. The link is
 * put together from the conversation, the message and the uid of the user who invites, then shown
 * in a read-only field.
 */
import './invitation.css';
import { Input } from 'component-kit';
import { packConfig } from '../../../shared/app-config';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import { addUrlQuery } from '../../../shared/values/address';
import { ofLogin } from '../../../shared/widgets/dialogs/own-layer';
import type { MessageConversation } from '../item';

const MESSAGE_LINK = 'zelvox://message/open_message';

/** A link that brings others into the group, and to one of its messages. */
export function showInvitation({ id, type }: MessageConversation, messageId: string): void {
  // The keys of this object become the query of the link, so whatever opens the link depends on
  // these names.
  const link = addUrlQuery(
    { id, type, message_id: messageId, invite_uid: loginText('uid') },
    MESSAGE_LINK,
  );
  const label = getText('messageMenu.inviteLabel', '邀请链接');
  const note = getText(
    'messageMenu.inviteNote',
    '分享该邀请链接给其他$0用户，可以方便他人快速加入或打开当前群聊会话、定位到消息，及时跟进或处理消息内容。',
    [packConfig.main.webTitle],
  );
  // The dialog has no buttons and closes with a click beside it. The field selects its text as
  // soon as it is mounted, so the user can copy at once.
  ofLogin.show({
    title: getText('messageMenu.inviteTitle', '创建邀请链接'),
    btn: null,
    maskClosable: true,
    content: (
      <div className="msg-invitation">
        <label>
          {label}
          <Input readOnly value={link} ref={(field) => field?.select()} />
        </label>
        <small>{note}</small>
      </div>
    ),
  });
}
