import './group.css';
import { Button } from 'component-kit';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useEffect, useState } from 'react';
import { codeOf, isResSuccess } from '../../../../shared/answer';
import { getText } from '../../../../shared/lang';
import { useLatest } from '../../../../shared/latest';
import { loginText } from '../../../../shared/page';
import { requestTip } from '../../../../shared/request-tip';
import { Tabs } from '../../../../shared/tabs';
import type { SessionRecord } from '../../../../shared/types';
import { store } from '../../../store';
import type { GroupAnswer } from '../../../store/groups';
import { endOfGroup, showRemoved } from '../../removed';
import { askToDisband, askToQuit } from './leaving';
import { GroupMemberPanel } from './members';
import { GroupOptions } from './options';

/** Answers whether there is something to show. */
function take({ id, title }: SessionRecord, answer: GroupAnswer): boolean {
  if (isResSuccess(answer)) {
    const { name, avatar, avatarUrl } = answer.formatData ?? {};
    if (!title && name) store.action.session.mergeSesInfo(id, { title: name, avatar, avatarUrl });
    return true;
  }
  const code = codeOf(answer);
  const reason = endOfGroup(String(code), title);
  if (reason) showRemoved(id, reason, true);
  else requestTip.show({ errCode: code, errType: 'getGroupInfo' });
  return false;
}

const Foot = observer(function Foot({ id }: { id: string }) {
  const group = store.state.group.groupInfo.get(id);
  const isMine = group?.mainUid === loginText('uid');
  return (
    <footer className="setting-foot">
      {isMine && group?.type !== ondrel.GROUP_TYPE_DEPT && (
        <Button className="disband" onClick={() => void askToDisband(id)}>
          {getText('groupDetails.button.delete', '解散群聊')}
        </Button>
      )}
      <Button onClick={() => void askToQuit(id)}>
        {getText('groupDetails.button.out', '退出群聊')}
      </Button>
    </footer>
  );
});

interface GroupSettingPanelProps {
  id: string;
  sessionData: SessionRecord;
}

/** Who is in a group, and how it is run. */
export function GroupSettingPanel({ id, sessionData }: GroupSettingPanelProps) {
  const [isError, setError] = useState(false);
  const latest = useLatest();
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once, as the drawer opens
  useEffect(() => {
    const asked = store.action.group.getGroupInfo(id);
    void latest.use(asked, (answer) => setError(!take(sessionData, answer)));
  }, [id]);
  if (isError) return null;
  return (
    <>
      <Tabs>
        <Tabs.TabPane title={getText('groupDetails.title', '详情')}>
          <GroupMemberPanel groupId={id} />
        </Tabs.TabPane>
        <Tabs.TabPane title={getText('groupSetting.title', '设置')}>
          <GroupOptions groupId={id} session={sessionData} />
        </Tabs.TabPane>
      </Tabs>
      <Foot id={id} />
    </>
  );
}
