/*
 * Draws one place in a meeting window: a free place, a compact row for the aside, or a full tile
 * with pictures and tools. `ParticipantItem` picks the variant; both rows and tiles end in `Foot`,
 * which prints the name and the state icons. The tile's buttons keep no choice of their own: they
 * write `speakerUid` and `speakerUidLock` to the store, and new props bring the result back. Full
 * screen is the exception, since it belongs to the tile's own element and is held through a ref.
 */
import './participants.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type CSSProperties, useEffect, useRef } from 'react';
import { getText } from '../../../shared/lang';
import { mainAction } from '../../../shared/page';
import { nameOf } from '../../../shared/records';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { DarkWatermarkOrNull, WatermarkOrNull } from '../../../shared/widgets/watermark-helpers';
import { store } from '../../store';
import { CONFERENCE_MEDIA_VIDEO, USER_STATUS_UNDERWAY } from '../../store/meetings/constants';
import { askInMeeting } from './ask';
import { useFullScreen } from './full-screen';
import { MediaBox } from './media-box';
import type { ShownParticipant, TileData } from './order';
import { ParticipantStates } from './participant-states';

/**
 * Flags are strings, so they must be compared with this: a bare truth test would take '0' for on.
 */
const ON = '1';
const ABOUT_BROWSERS = 'https://caniuse.com/fullscreen';

const calledHere = ({ isSelf, uid, name }: ShownParticipant): string =>
  isSelf ? getText('conference.self', 'Self') : nameOf(uid, name) || '-';

const Portrait = ({ data }: { data: ShownParticipant }) => (
  <UserAvatar type="1" uid={data.uid} name={data.name} url={data.avatar_url} avatar={data.avatar} />
);

const Presider = () => <span className="presider">{getText('conference.presider', '主持人')}</span>;

interface FootProps {
  data: ShownParticipant;
  children?: React.ReactNode;
}

/**
 * `children` go between the name and the icons, which is where a row puts its version mark.
 */
const Foot = observer(function Foot({ data, children }: FootProps) {
  const { uid } = data;
  const name = calledHere(data);
  // News of a meeting doesn't wait for names.
  const isUnknown = !nameOf(uid, data.name);
  // `uid` has to be a dependency, since one mounted tile can pass from speaker to speaker. Once a
  // name is known `isUnknown` turns false, and the effect asks no more.
  useEffect(() => {
    if (isUnknown) void mainAction()?.userInfo.getUserData(uid);
  }, [isUnknown, uid]);
  return (
    <div className="participant-foot">
      <span className="one-line" title={name}>
        {name}
      </span>
      {children}
      <ParticipantStates data={data} />
    </div>
  );
});

/**
 * A share needs both the flag and a stream id, the same test by which `MainItem` shows the
 * picture. 'is-away' covers people who are still on the way as well as those who are gone.
 */
const stateClasses = ({ isCreator, status, screen, screen_stream_id }: ShownParticipant) =>
  classNames(
    isCreator && 'is-presider',
    status !== USER_STATUS_UNDERWAY && 'is-away',
    screen === ON && screen_stream_id && 'is-screen',
  );

const AsideItem = observer(function AsideItem({ data }: { data: ShownParticipant }) {
  return (
    <div className={classNames('participant-item is-aside', stateClasses(data))}>
      <div className="logo-box">
        <Portrait data={data} />
        {data.isCreator && <Presider />}
      </div>
      <Foot data={data}>
        {data.isLowVersion && (
          <b className="low-version" title={getText('conference.lowVersion', '版本低')}>
            !
          </b>
        )}
      </Foot>
    </div>
  );
});

/**
 * `void` drops the promise: the box has nothing to decide, so no caller waits for it.
 */
const explainBrowser = (): void =>
  void askInMeeting({
    title: getText('conference.tip', '提示'),
    btnType: 'know',
    content: (
      <a
        href={ABOUT_BROWSERS}
        target="_blank"
        rel="noreferrer"
        title={getText('conference.aboutBrowsers', '点击了解浏览器支持情况')}
      >
        {getText('conference.oldBrowser', '您当前使用的浏览器版本太低，不支持全屏。')}
      </a>
    ),
  });

interface ToolProps {
  icon: string;
  title: string;
  onClick(): void;
}

const Tool = ({ icon, title, onClick }: ToolProps) => (
  <ToolButton
    icon={icon}
    title={title}
    onClick={onClick}
    // Two quick presses on a button are no double click on the picture.
    onDoubleClick={(event) => event.stopPropagation()}
  />
);

interface MainItemProps {
  data: ShownParticipant;
  style?: CSSProperties;
}

/**
 * The portrait is rendered even while a stream is shown, so it is there as soon as the stream
 * goes.
 */
const MainItem = observer(function MainItem({ data, style }: MainItemProps) {
  const { uid, camera, stream_id, screen, screen_stream_id, isCreator, isSpeaker } = data;
  const box = useRef<HTMLDivElement>(null);
  const fullScreen = useFullScreen(box);
  const isFull = fullScreen?.isFull ?? false;
  // A missing `fullScreen` means that the browser can't do it, and the user gets an explanation
  // instead.
  const toggle = () => {
    if (!fullScreen) explainBrowser();
    else if (isFull) fullScreen.exit();
    else fullScreen.enter();
  };
  // The lock also counts in `weightOf`: a locked speaker who is in the meeting weighs 70 + 4 = 74,
  // more than the user himself as creator with 70 + 1 + 2 = 73. Where full screen is unsupported,
  // the participant still becomes the speaker.
  const maximize = () => {
    toggle();
    store.action.conference.updateState({ speakerUid: uid, speakerUidLock: true });
  };
  // With `speakerUid` null, `pageOf` builds a page of tiles again.
  const backToList = () => {
    // Only if the full screen is on, since `toggle` would enter it otherwise.
    if (isFull) toggle();
    store.action.conference.updateState({ speakerUid: null, speakerUidLock: false });
  };
  // In full screen the browser shows just the element and what is inside it, so the watermarks
  // below are rendered within the tile while `isFull` holds.
  const states = [isSpeaker && 'is-speaker', isFull && 'is-fullscreen'];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the full screen has a button, too
    <div
      ref={box}
      className={classNames('participant-item', stateClasses(data), ...states)}
      style={style}
      onDoubleClick={toggle}
    >
      <Portrait data={data} />
      {screen === ON && screen_stream_id && (
        <MediaBox id={screen_stream_id} className="screen-box" />
      )}
      {camera === ON && stream_id && <MediaBox id={stream_id} className="camera-box" />}
      {isCreator && !isSpeaker && <Presider />}
      <div className="participant-tools">
        {store.state.conference.media === CONFERENCE_MEDIA_VIDEO &&
          (isSpeaker ? (
            <Tool
              icon="icon-plugin_repeal"
              title={getText('conference.backToList', '返回列表模式')}
              onClick={backToList}
            />
          ) : (
            <Tool
              icon="icon-icn_restore"
              title={getText('conference.maximize', '最大化展示')}
              onClick={maximize}
            />
          ))}
        {isSpeaker && (
          <Tool
            icon={isFull ? 'iconquanpingguanbi' : 'iconquanping'}
            title={
              isFull
                ? getText('conference.exitFullScreen', '退出全屏')
                : getText('conference.fullScreen', '全屏展示')
            }
            onClick={toggle}
          />
        )}
      </div>
      <Foot data={data} />
      {isFull && (
        <>
          <WatermarkOrNull />
          <DarkWatermarkOrNull />
        </>
      )}
    </div>
  );
});

interface ParticipantItemProps {
  data: TileData;
  isAside?: boolean;
  /**
   * Carries the tile's `order` within the page. Rows in the aside don't get it.
   */
  style?: CSSProperties;
}

/** Somebody in the meeting, or a place that is free. */
export function ParticipantItem({ data, isAside = false, style }: ParticipantItemProps) {
  // This test comes first because it narrows `data` to a participant for the line after it.
  if (data === 'empty') {
    return (
      <div className="participant-item is-empty" style={style}>
        <SvgIcon type="icon-message_PersonalData" />
      </div>
    );
  }
  return isAside ? <AsideItem data={data} /> : <MainItem data={data} style={style} />;
}
