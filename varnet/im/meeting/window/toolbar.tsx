/*
 * Turns the meeting's stored state into a row of buttons. On each render `toolsOf` builds a fresh
 * list of descriptions from the store and the props, and `ConferenceToolbar` drops the hidden ones
 * and draws the rest. Clicks don't write to the store here: they go to the media client, to a
 * dialog or to the owner's callbacks, and the buttons follow once the observed state has changed.
 */
import './toolbar.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { getText } from '../../../shared/lang';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { store } from '../../store';
import { CONFERENCE_MEDIA_VIDEO } from '../../store/meetings/constants';
import { getCurrUid } from '../../store/meetings/talk';
import { conferenceBase } from '../media/door';
import type { TrackKind } from '../media/types';
import { askInMeeting } from './ask';
import { invite } from './invite';
import { askToLeave } from './leave';
import { STRIKE } from './participant-states';
import { toggleScreen } from './share-screen';

interface ToolbarProps {
  /** Leaves the meeting. */
  onClose(): void;
  asideVisible: boolean;
  setAsideVisible(isVisible: boolean): void;
}

interface Tool {
  /** What a click will do. */
  label: string;
  icon: string;
  /**
   * A second symbol, passed to `SvgIcon` as `child` beside `icon`.
   */
  strike?: string;
  /**
   * Absent counts as shown; only an explicit false hides the button.
   */
  isShown?: boolean;
  isActive?: boolean;
  /** Whether the button is pressed in, for buttons whose label doesn't change. */
  isPressed?: boolean;
  isDisabled?: boolean;
  className?: string;
  run(): void;
}

/** The media client itself tells of devices that the system forbids. */
const switchDevice = (kind: TrackKind, isOn: boolean): void =>
  void conferenceBase()
    .setPushOption(kind, isOn)
    .catch(() => {});

async function muteEverybody(): Promise<void> {
  const answer = await askInMeeting({
    title: getText('conference.tip', '提示'),
    content: getText('conference.muteAllHint', '对已参会者静音'),
  });
  // Only the answer 'enter' mutes; any other leaves everybody as they are.
  if (answer === 'enter') await conferenceBase().closeParticipantsMic();
}

/**
 * Must be called while `ConferenceToolbar` renders: the observer tracks what is read from the
 * store during the render, and so redraws when, say, `pushAudio` changes. Reads in a later
 * callback wouldn't be tracked.
 */
function toolsOf({ onClose, asideVisible, setAsideVisible }: ToolbarProps): Tool[] {
  const { conference } = store.state;
  const { muted, publishing, pushAudio, pushVideo, pushScreen, durationSeconds } = conference;
  return [
    {
      label: getText('conference.tool.invite', '邀请成员'),
      icon: 'iconjiaren',
      run: invite,
    },
    {
      label: getText('conference.tool.participants', '参会者'),
      icon: 'iconchakanchengyuan',
      isActive: asideVisible,
      isPressed: asideVisible,
      run: () => setAsideVisible(!asideVisible),
    },
    {
      label: getText('conference.tool.muteAll', '全员静音'),
      icon: 'iconquanyuanjingyinguanbi',
      strike: 'iconquanyuanjingyinguanbixian',
      isShown: conference.creatorInfo?.uid === getCurrUid(),
      isDisabled: durationSeconds <= 0,
      // Failures of the dialog or of the media client end in the console, since a click handler
      // has nobody to pass them to.
      run: () => void muteEverybody().catch(console.error),
    },
    {
      label: pushAudio
        ? getText('conference.tool.mute', '静音')
        : getText('conference.tool.unmute', '取消静音'),
      icon: pushAudio ? 'iconmaikefeng' : 'iconmaikefengguanbi',
      strike: pushAudio ? undefined : STRIKE,
      isActive: pushAudio,
      isDisabled: !publishing,
      // Asks for the opposite of the state that this list was built from: with `pushAudio` true
      // the label offers to mute, and the click sends false.
      run: () => switchDevice('audio', !pushAudio),
    },
    {
      label: pushVideo
        ? getText('conference.tool.cameraOff', '关闭视频')
        : getText('conference.tool.cameraOn', '开启视频'),
      icon: pushVideo ? 'iconshipin' : 'iconguanbishipin',
      strike: pushVideo ? undefined : STRIKE,
      isShown: conference.media === CONFERENCE_MEDIA_VIDEO,
      isActive: pushVideo,
      isDisabled: !publishing,
      run: () => switchDevice('video', !pushVideo),
    },
    {
      label: pushScreen
        ? getText('conference.tool.shareOff', '结束共享')
        : getText('conference.tool.shareOn', '开启共享'),
      icon: 'icontouping',
      isActive: pushScreen,
      isDisabled: !publishing,
      run: () => void toggleScreen(),
    },
    {
      label: muted
        ? getText('conference.tool.soundOn', '打开声音')
        : getText('conference.tool.soundOff', '关闭声音'),
      icon: muted ? 'iconjingyinguanbi' : 'iconjingyin',
      strike: muted ? STRIKE : undefined,
      isActive: !muted,
      isDisabled: !publishing,
      run: () => (muted ? conferenceBase().unmute() : conferenceBase().mute()),
    },
    {
      label: getText('conference.tool.leave', '挂断'),
      icon: 'iconguaduan',
      className: 'hang-up',
      run: () => void askToLeave(onClose),
    },
  ];
}

/**
 * Not the shared widget of the same name, which the title bar uses. An undefined `isPressed`
 * leaves `aria-pressed` off, so that buttons whose label already tells the state aren't announced
 * as toggles as well.
 */
function ToolButton({ tool }: { tool: Tool }) {
  const { label, icon, strike, isActive, isPressed, isDisabled, className, run } = tool;
  return (
    <button
      type="button"
      className={classNames('toolbar-item', isActive && 'active', className)}
      aria-pressed={isPressed}
      disabled={isDisabled}
      onClick={run}
    >
      <span>
        <SvgIcon type={icon} child={strike} />
      </span>
      {label}
    </button>
  );
}

export const ConferenceToolbar = observer(function ConferenceToolbar(props: ToolbarProps) {
  // Icons double as React keys, so two shown tools must never have the same one.
  return (
    <div className="pcwb-toolbar" role="toolbar">
      {toolsOf(props)
        .filter(({ isShown = true }) => isShown)
        .map((tool) => (
          <ToolButton key={tool.icon} tool={tool} />
        ))}
    </div>
  );
});
