/*
 * Puts a button in the footer that opens the quick replies. `QuickReplyModal` is the click handler
 * itself and isn't drawn as an element.
 */
import { getText } from '../../../../shared/lang';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { QuickReplyModal } from '../../quick-replies';
import type { FooterTool } from './tool';

const QuickReplyTool = () => (
  <ToolButton
    icon="icon-quick-reply"
    title={getText('messagePage.footer.button.quickReply', '快捷回复')}
    onClick={QuickReplyModal}
  />
);

export const quickReplyTool: FooterTool = { id: 'quickReply', Tool: QuickReplyTool };
