/*
 * Supplies the two menus that replace the ordinary one: for a person whose picture was pressed in
 * a group, and for a quote. Their items mostly send an event over the page's bus, and nothing
 * happens while there is no bus. They carry their own `onClick`, so the checks that `groups.ts`
 * adds to ordinary entries don't apply to them.
 */
import { getText } from '../../../shared/lang';
import { bus } from '../../../shared/page';
import { im, main } from '../../../shared/page/event-names';
import { copyText } from '../../../shared/shared-utils';
import { requestTip } from '../../../shared/widgets/request-tip';
import type { MenuItem, Subject } from './subject';

async function copyName(name: string): Promise<void> {
  // An empty name and a successful copy both end silently; the tip below is for a failed copy.
  if (!name || (await copyText(name))) return;
  const failed = getText('messageMenu.nameFailed', '名字“$0”复制失败，未能成功写入剪切板。', [
    name,
  ]);
  requestTip.show({ errMsg: failed, errStatus: 'warning' });
}

/** What can be done with somebody in a group whose picture was pressed. */
export function personEntries({ sender: { uid, name } }: Subject): MenuItem[] {
  return [
    {
      key: 'send_msg',
      title: getText('messageMenu.write', '发消息'),
      // Type 1 is a conversation of two, where the uid of the other person serves as the id of the
      // session.
      onClick: () => bus()?.emit(im.createSession, { type: '1', sessionId: uid, _by: 'search' }),
    },
    {
      key: 'at_user',
      title: getText('messageMenu.mention', '@ TA'),
      onClick: () => bus()?.emit('msgAtSelected', { uid, name }),
    },
    {
      key: 'to_ucard',
      title: getText('messageMenu.card', '查看名片'),
      onClick: () => bus()?.emit(main.personalInfo, { uid }),
    },
    {
      key: 'cp_uname',
      title: getText('messageMenu.copyName', '复制名字'),
      onClick: () => void copyName(name),
    },
  ];
}

/** The menu of a quote, which leads to the quoted message. */
export const quotedEntries = ({ session }: Subject, serverId: string): MenuItem[] => [
  {
    key: 'go_rf_msg',
    title: getText('messageMenu.quoted', '定位到原消息'),
    onClick() {
      // The quoted message is sought in the conversation of the quote, so its own `serverId` goes
      // along with the present session.
      const { id: sessionId, type } = session;
      bus()?.emit('closeChatRecord');
      bus()?.emit(im.createSession, { type, sessionId, serverId, _by: 'search' });
    },
  },
];
