import type { ComponentType } from 'react';
import type { SessionRecord } from '../../shared/types';
import { ChatMainBox } from '../chat-window';
import { FoldAppsPanel, SessionListAside } from '../session-list';

/** What the panel shows, from left to right. Each part of it joins here once it is built. */
interface Screens {
  list?: ComponentType;
  /** The open conversation. */
  chat?: ComponentType<{ sesData: SessionRecord }>;
  foldedApps?: ComponentType;
  /** A web page that was opened from a message. */
  sidePage?: ComponentType;
}

export const screens: Screens = {
  list: SessionListAside,
  chat: ChatMainBox,
  foldedApps: FoldAppsPanel,
};
