/*
 * Translates a participant's status and device flags into a short row of icons. `signsOf` chooses
 * the signs and `ParticipantStates` spreads each one into an `SvgIcon`. Devices count only while
 * somebody is in the meeting; otherwise a single sign tells whether he is connecting or lost.
 */
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import type { Participant } from '../../store/meetings';
import { isAbove, USER_STATUS_UNDERWAY } from '../../store/meetings/constants';

const ON = '1';

/** A switched-off device has a line drawn over it. */
export const STRIKE = 'icontoupingguanbixian';

/**
 * The fields are passed on as icon props, and `type` is the React key too, so two signs of one
 * list must not share it.
 */
interface Sign {
  type: string;
  child?: string;
  className?: string;
  title: string;
}

const connecting = (): Sign => ({
  type: 'iconzhuangtai',
  child: 'iconzhuangtaidailianjie',
  className: 'is-connecting',
  title: getText('conference.connecting', '连接中...'),
});

const lost = (): Sign => ({
  type: 'iconzhuangtai',
  child: 'iconzhuangtaiduanxian',
  className: 'is-lost',
  title: getText('conference.lost', '连接中断'),
});

const sharing = (): Sign => ({
  type: 'icontouping',
  title: getText('conference.screenIsShared', '正在共享屏幕'),
});

/**
 * Unlike the camera and the share, a microphone that is off gets a sign as well.
 */
const microphone = (isOn: boolean): Sign =>
  isOn
    ? { type: 'iconmaikefeng', title: getText('conference.microphoneIsOn', '麦克风已开启') }
    : {
        type: 'iconmaikefengguanbi',
        child: STRIKE,
        title: getText('conference.microphoneIsOff', '麦克风已关闭'),
      };

const camera = (): Sign => ({
  type: 'iconshipin',
  title: getText('conference.cameraIsOn', '摄像头已开启'),
});

function signsOf(user: Participant): Sign[] {
  if (user.status !== USER_STATUS_UNDERWAY) {
    return [isAbove(user.status, USER_STATUS_UNDERWAY) ? lost() : connecting()];
  }
  // For example, screen '0', mic '0' and camera '1' give two signs: the struck microphone, then
  // the camera.
  return [
    ...(user.screen === ON ? [sharing()] : []),
    microphone(user.mic === ON),
    ...(user.camera === ON ? [camera()] : []),
  ];
}

/** Small icons that say how somebody takes part. */
export const ParticipantStates = ({ data }: { data: Participant }) => (
  <span className="participant-states">
    {signsOf(data).map((sign) => (
      <SvgIcon key={sign.type} {...sign} />
    ))}
  </span>
);
