import type { ComponentType } from 'react';
import type { IntakeItem } from '../../files';

export interface ToolProps {
  sendFiles(items: readonly IntakeItem[]): void;
  /** Chosen files are sent without a last word. */
  atOnce: boolean;
  flipAtOnce(): void;
}

export interface FooterTool {
  id: string;
  isShown?(): boolean;
  Tool: ComponentType<ToolProps>;
}
