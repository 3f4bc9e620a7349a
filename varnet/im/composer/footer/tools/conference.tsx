/*
 * Offers a menu that starts a meeting from the current conversation, by voice or, where the page's
 * address allows it, with video.
 */
import { Dropdown, Menu } from 'component-kit';
import { getText } from '../../../../shared/lang';
import { loginText } from '../../../../shared/page';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { CONFERENCE_MEDIA_TYPES, createConferenceBySessionId } from '../../../meeting/control';
import { store } from '../../../store';
import type { FooterTool } from './tool';

/**
 * Makes the click handler for one kind of media, so that calling it while the menu is drawn starts
 * nothing yet. The promise of the meeting is dropped, so its outcome isn't used here.
 */
const meet = (media: string) => () => void createConferenceBySessionId({ media });

/** The page's address says whether people also see each other. */
const hasVideo = (): boolean => location.href.includes('vcfc=1');

const ConferenceTool = () => (
  <Dropdown
    trigger="click"
    placement="topRight"
    className="footer-tools-end"
    overlay={
      <Menu>
        <Menu.Item onClick={meet(CONFERENCE_MEDIA_TYPES.audio)}>
          {getText('conference.audioMeeting', '语音会议')}
        </Menu.Item>
        {hasVideo() && (
          <Menu.Item onClick={meet(CONFERENCE_MEDIA_TYPES.video)}>
            {getText('conference.videoMeeting', '视频会议')}
          </Menu.Item>
        )}
      </Menu>
    }
  >
    <ToolButton
      icon="iconhuiyi"
      title={getText('conference.start', '发起会议')}
      aria-haspopup="menu"
    />
  </Dropdown>
);

/** Not shown in the conversation with oneself. */
export const conferenceTool: FooterTool = {
  id: 'conference',
  // The setting is compared with the string '1': a missing configuration, or the number 1, leaves
  // the tool out.
  isShown: () =>
    window.projectOtherConfig?.conference === '1' &&
    store.state.session.current !== loginText('uid'),
  Tool: ConferenceTool,
};
