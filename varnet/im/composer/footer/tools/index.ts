import { callTool } from './call';
import { cardTool } from './card';
import { conferenceTool } from './conference';
import { emoTool } from './emo';
import { fileTool } from './file';
import { quickReplyTool } from './quick-reply';
import { recordTool } from './record';
import { screenshotTool } from './screenshot';
import type { FooterTool } from './tool';

/** In their order. Each is a file here and a line below. */
export const footerTools: readonly FooterTool[] = [
  emoTool,
  screenshotTool,
  fileTool,
  quickReplyTool,
  callTool,
  cardTool,
  recordTool,
  conferenceTool,
];
