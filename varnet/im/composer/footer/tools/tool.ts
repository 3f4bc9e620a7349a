import type { ComponentType } from 'react';
import type { IntakeItem } from '../../files';

export interface ToolProps {
  sendFiles(items: readonly IntakeItem[]): void;
  /** Whether chosen files are sent without a dialog. */
  atOnce: boolean;
  flipAtOnce(): void;
}

export interface FooterTool {
  id: string;
  isShown?(): boolean;
  Tool: ComponentType<ToolProps>;
}
