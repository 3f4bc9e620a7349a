/*
 * Shows a chosen group as a detail card, with a button that opens its conversation. The data comes
 * from the contacts store and the alias from the shared records; `DetailCard` leaves out rows
 * without a value. The button only emits an event on the page's bus, and whoever listens there
 * does the rest.
 */
import { Button } from 'component-kit';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import { getAliasById } from '../../shared/records';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { GroupTag } from '../group-tag';
import type { ContactsDetail } from '../store/states';
import { DetailCard } from './card';

export const GroupDetail = observer(function GroupDetail({
  data: { data },
}: {
  data: ContactsDetail;
}) {
  const { groupId = '', name = '', notice, avatar, avatar_url, groupNumber, groupAdmin } = data;
  const { groupType, showOutside, isPublic } = data;

  // Without a bus the click does nothing.
  const send = () =>
    bus()?.emit(im.createSession, {
      type: ondrel.CONVERSATION_TYPE_GROUP,
      sessionId: groupId,
      data: { title: name },
      _by: 'search',
    });
  const alias = getAliasById(groupId);
  // Stands in for a missing alias. As an element it is truthy, so the remark row stays, while an
  // empty notice loses its row.
  const unset = <span className="hint">{getText('contactsGroup.noRemark', '未设置')}</span>;
  return (
    <DetailCard
      picture={<UserAvatar type="2" uid={groupId} name={name} avatar={avatar} url={avatar_url} />}
      name={name}
      tag={<GroupTag groupType={groupType} isPublic={isPublic} isOutside={showOutside} />}
      rows={[
        [getText('contactsGroup.remark', '备注'), alias || unset],
        [getText('contactsGroup.group.name', 'name'), name],
        [getText('contactsGroup.group.notice', 'notice'), notice],
        [getText('contactsGroup.group.main', 'main'), groupAdmin],
        [getText('contactsGroup.group.member', 'member'), groupNumber],
      ]}
    >
      <Button type="primary" onClick={send}>
        {getText('contactsGroup.button.send', '发消息')}
      </Button>
    </DetailCard>
  );
});
