import { getText } from '../../../../shared/lang';
import { SvgIcon } from '../../../../shared/svg-icon';
import { QuickReplyModal } from '../../quick-replies';
import type { FooterTool } from './tool';

const QuickReplyTool = () => (
  <button
    type="button"
    className="tool"
    title={getText('messagePage.footer.button.quickReply', '快捷回复')}
    onClick={QuickReplyModal}
  >
    <SvgIcon type="icon-quick-reply" />
  </button>
);

export const quickReplyTool: FooterTool = { id: 'quickReply', Tool: QuickReplyTool };
