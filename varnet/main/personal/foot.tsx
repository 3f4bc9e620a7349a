import { Button } from 'component-kit';
import ondrel from 'ondrel';
import { getText } from '../../shared/lang';
import { bus } from '../../shared/page';
import { im } from '../../shared/page/event-names';
import type { Person } from './person';

const AUDIO = '1';
const VIDEO = '2';

interface PersonalFootProps {
  person: Person;
  onClose(): void;
}

/** Ways to talk with the person, for those who can answer. */
export function PersonalFoot({ person, onClose }: PersonalFootProps) {
  const { uid, userInfo, host_cid, isSelf, isRobot, isAddFriends, isDel, isIdle } = person;
  if (!userInfo.uid || isSelf || isAddFriends || isDel || isIdle) return null;

  const sendMessage = (): void => {
    const { name: title, avatar, avatarUrl, oneCompany, externalUser } = userInfo;
    bus()?.emit(im.createSession, {
      type: ondrel.CONVERSATION_TYPE_SINGLE,
      sessionId: uid,
      data: { title, avatar, avatarUrl, isOneCompany: oneCompany, isExternalUser: externalUser },
      host_cid,
      _by: 'search',
    });
    onClose();
  };
  const createConference = (media: string) => (): void => {
    bus()?.emit(im.createConference, { sessionId: uid, media });
    onClose();
  };
  return (
    <footer className="personal-foot">
      <Button type="primary" onClick={sendMessage}>
        {getText('infoCard.message', '发消息')}
      </Button>
      {!isRobot && (
        <>
          <Button onClick={createConference(AUDIO)}>{getText('infoCard.audio', '语音')}</Button>
          <Button onClick={createConference(VIDEO)}>{getText('infoCard.video', '视频')}</Button>
        </>
      )}
    </footer>
  );
}
