/*
 * Opens the emoji panel near the button and passes the chosen emoji to the editor.
 */
import type { MouseEvent } from 'react';
import { getText } from '../../../../shared/lang';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { showEmo } from '../../emoji';
import type { FooterTool } from './tool';

/** The panel stands above the tool. */
const ABOVE = 287;
const LEFT = 40;

function openPanel({ currentTarget }: MouseEvent<HTMLElement>): void {
  const { left, top } = currentTarget.getBoundingClientRect();
  // A button at left 300 and top 600 puts the panel at 260px and 313px. At top 200 the result
  // would be -87, which is raised to 0 to keep the panel's upper edge in the window.
  showEmo({
    left: `${left - LEFT}px`,
    top: `${Math.max(0, top - ABOVE)}px`,
    callback: ({ tips, url = '' }) => window._msgInputCom?.insertEmoji({ tips, url }),
  });
}

const EmoTool = () => (
  <ToolButton
    icon="iconbiaoqing"
    title={getText('messagePage.footer.button.emo', '表情')}
    onClick={openPanel}
  />
);

export const emoTool: FooterTool = { id: 'emo', Tool: EmoTool };
