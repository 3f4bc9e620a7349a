import { useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { record } from '../../../shared/values/read';
import { io } from '../../io';
import { showCommonGroups } from './common-groups';
import { LinkButton, Row } from './row';

interface CommonGroupsRowProps {
  uid: string;
  onClose(): void;
}

/** How many groups the user shares with somebody, if there are any. */
export function CommonGroupsRow({ uid, onClose }: CommonGroupsRowProps) {
  const [count, setCount] = useState(0);
  const latest = useLatest();
  useEffect(() => {
    const answer = io.search.GoCommonGroup({ member_uid: uid, from: '0', size: '0' });
    void latest.use(answer, ({ datas }) => setCount(Number(record(datas).total) || 0));
  }, [uid, latest]);
  if (count <= 0) return null;
  const told = getText('infoCard.groups.count', '{text}个', { text: count });
  return (
    <Row label={getText('infoCard.groups.label', '共同群聊')}>
      <LinkButton onClick={() => showCommonGroups({ uid, count, onClose })}>{told}</LinkButton>
    </Row>
  );
}
