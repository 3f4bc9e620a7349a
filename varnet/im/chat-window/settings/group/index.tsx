/*
 * Draws the settings of a group conversation: a tab with its members, a tab with its options, and
 * a foot for leaving. On opening, the panel asks the server for the group, and `take` turns the
 * answer into an outcome that decides what is drawn. The tabs and the foot don't get that answer
 * as a prop: they read the group from the store by its id.
 */
import './group.css';
import { Button } from 'component-kit';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useEffect, useState } from 'react';
import { codeOf, isResSuccess } from '../../../../shared/answers/answer';
import { useLatest } from '../../../../shared/answers/latest';
import { getText } from '../../../../shared/lang';
import { loginText } from '../../../../shared/page';
import type { SessionRecord } from '../../../../shared/types';
import { LoadFailed } from '../../../../shared/widgets/list-state';
import { requestTip } from '../../../../shared/widgets/request-tip';
import { Tabs } from '../../../../shared/widgets/tabs';
import { store } from '../../../store';
import type { GroupAnswer } from '../../../store/groups';
import { endOfGroup, showRemoved } from '../../removed';
import { askToDisband, askToQuit } from './leaving';
import { GroupMemberPanel } from './members';
import { GroupOptions } from './options';

/**
 * 'gone' draws nothing, as `showRemoved` has been called by then. 'failed' offers another try.
 */
type Outcome = 'there' | 'gone' | 'failed';

function take({ id, title }: SessionRecord, answer: GroupAnswer): Outcome {
  if (isResSuccess(answer)) {
    const { name, avatar, avatarUrl } = answer.formatData ?? {};
    // Fills in a conversation that has no title yet. An existing title is left alone, and so are
    // its avatars.
    if (!title && name) store.action.session.mergeSesInfo(id, { title: name, avatar, avatarUrl });
    return 'there';
  }
  const code = codeOf(answer);
  // A code that `endOfGroup` knows means the group is over for this user. For any other code it
  // gives undefined, and the failure is treated as one that may pass.
  const reason = endOfGroup(String(code), title);
  if (reason) {
    showRemoved(id, reason, true);
    return 'gone';
  }
  requestTip.show({ errCode: code, errType: 'getGroupInfo' });
  return 'failed';
}

/**
 * Leaving is offered to everybody, disbanding to the owner alone and not for a department's group.
 * Until the group is in the store its `mainUid` is undefined, so the disband button is absent.
 */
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
  // Starts as 'there', so the tabs are drawn from the store while the answer is on its way.
  const [outcome, setOutcome] = useState<Outcome>('there');
  const latest = useLatest();
  // `void` makes this return undefined. React would take any other value returned from the effect
  // for a cleanup function. The same function serves as the retry.
  const ask = () =>
    void latest.use(store.action.group.getGroupInfo(id), (answer) =>
      setOutcome(take(sessionData, answer)),
    );
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once, as the drawer opens
  useEffect(ask, [id]);
  if (outcome === 'gone') return null;
  if (outcome === 'failed') return <LoadFailed retry={ask} />;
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
