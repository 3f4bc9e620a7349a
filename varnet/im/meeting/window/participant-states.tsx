import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/svg-icon';
import { isAbove, USER_STATUS_UNDERWAY } from '../control/constants';
import type { Participant } from '../state';

const ON = '1';

/** A switched-off device has a line drawn over it. */
export const STRIKE = 'icontoupingguanbixian';

interface Sign {
  type: string;
  child?: string;
  className?: string;
  title?: string;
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

function signsOf({ status, mic, camera, screen }: Participant): Sign[] {
  if (status !== USER_STATUS_UNDERWAY) {
    return [isAbove(status, USER_STATUS_UNDERWAY) ? lost() : connecting()];
  }
  return [
    ...(screen === ON ? [{ type: 'icontouping' }] : []),
    mic === ON ? { type: 'iconmaikefeng' } : { type: 'iconmaikefengguanbi', child: STRIKE },
    ...(camera === ON ? [{ type: 'iconshipin' }] : []),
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
