import type { BrowserWindow, WebContents } from 'electron';

export type Page = WebContents;

/** A window of the window factory, with what the factory adds. */
export type HostWindow = BrowserWindow & {
  /** Shows the window in front and gives it the focus. */
  plCustomizedShow(forceFocus?: boolean): void;
  /** Hides the window and remembers full screen for the next show. */
  plCustomizedHide(): Promise<void>;
  /** What the window was made with; redirects don't change it. */
  _plInitialUrl: string;
  /** The application is quitting: closing really closes. */
  _forceQuit?: boolean;
  /** Hidden while in full screen. */
  _lfsed?: boolean;
};
