import { Loading } from 'component-kit';
import ondrel from 'ondrel';
import { useCallback, useEffect, useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { bus } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { ofLogin } from '../../../shared/widgets/dialogs/own-layer';
import { IScroll } from '../../../shared/widgets/i-scroll';
import { RetryLink } from '../../../shared/widgets/retry-link';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { io } from '../../io';
import { DIALOG_LAYER } from '../layers';

const PAGE_SIZE = 20;

function Group({ group, onOpen }: { group: Rec; onOpen(id: string): void }) {
  const id = text(group.gid) ?? '';
  const name = text(group.name) || '-';
  return (
    <li>
      <button type="button" title={name} onClick={() => onOpen(id)}>
        <UserAvatar uid={id} name={name} avatar={text(group.avatar)} type="2" />
        <span className="one-line">{name}</span>
        {Number(group.public) > 0 && (
          <span className="im-tag">{getText('tag.public', '公开')}</span>
        )}
      </button>
    </li>
  );
}

/** Page after page, as the user gets to their end. */
function useCommonGroups(uid: string) {
  const [{ groups, isNoMore }, setFound] = useState<{ groups: Rec[]; isNoMore: boolean }>({
    groups: [],
    isNoMore: false,
  });
  const latest = useLatest();
  const getCommonGroupList = useCallback(
    (from: number) =>
      latest.use(io.search.GoCommonGroup({ member_uid: uid, from, size: PAGE_SIZE }), (answer) => {
        const hits = list(record(answer.datas).hits).map(record);
        setFound((before) => ({
          groups: [...before.groups, ...hits],
          isNoMore: hits.length < PAGE_SIZE,
        }));
      }),
    [uid, latest],
  );
  useEffect(() => void getCommonGroupList(0), [getCommonGroupList]);
  const retry = () => {
    setFound({ groups: [], isNoMore: false });
    void getCommonGroupList(0);
  };
  return { groups, isNoMore, retry, loadMore: () => getCommonGroupList(groups.length) };
}

interface CommonGroupListProps {
  uid: string;
  onClose(): void;
}

function CommonGroupList({ uid, onClose }: CommonGroupListProps) {
  const { groups, isNoMore, retry, loadMore } = useCommonGroups(uid);
  if (groups.length === 0) {
    // The list only opens if there are common groups, so an empty one is still loading or has
    // failed.
    return isNoMore ? (
      <p className="panel-failed" role="alert">
        {getText('infoCard.groups.failed', '加载失败')}
        <RetryLink onClick={retry} />
      </p>
    ) : (
      <Loading />
    );
  }
  const openSession = (sessionId: string): void => {
    bus()?.emit(im.createSession, { type: ondrel.CONVERSATION_TYPE_GROUP, sessionId });
    onClose();
  };
  return (
    <IScroll noReuest={isNoMore} onScrollToBottom={loadMore}>
      <ul>
        {groups.map((group) => (
          <Group key={text(group.gid)} group={group} onOpen={openSession} />
        ))}
      </ul>
    </IScroll>
  );
}

/** The groups in which the user meets somebody. Opening one ends the look at the person. */
export function showCommonGroups(options: CommonGroupListProps & { count: number }): void {
  const { uid, count, onClose } = options;
  const close = (): void => {
    dialog.remove();
    onClose();
  };
  const dialog = ofLogin.show({
    className: 'modal-common-group',
    title: getText('infoCard.groups.title', '共同群聊($0)', [count]),
    content: <CommonGroupList uid={uid} onClose={close} />,
    btn: null,
    maskClosable: false,
    maskProps: { style: { zIndex: DIALOG_LAYER } },
  });
}
