import { packConfig } from '../../shared/app-config';
import { Alerts } from './alerts';
import { Classes, OfflineData, SessionLimit, Shortcuts } from './conversations';
import { DownloadFolder } from './download-folder';
import { Cache, Gpu, OpenAtLogin, WindowZoom } from './host-sections';
import type { HostSettings } from './host-settings';
import type { HotkeyEditor } from './hotkey-editor';
import { Hotkeys } from './hotkeys';
import { MessageSwitches } from './messages';
import { TextSearch } from './text-search';
import { ThemeModes, Themes } from './themes';

/** Takes the focus from the first field, which lies far below: who begins to type must not change it unseen. */
const takeFocus = (list: HTMLElement | null): void => list?.focus({ preventScroll: true });

/** All that the user can set, in the order of the screen. */
export function Preferences({ host, editor }: { host: HostSettings; editor: HotkeyEditor }) {
  const { isDesktop } = packConfig;
  return (
    <div className="settings-list" ref={takeFocus} tabIndex={-1}>
      <Alerts />
      {isDesktop && (
        <>
          <DownloadFolder />
          <Hotkeys editor={editor} />
          <WindowZoom host={host} />
          <ThemeModes />
        </>
      )}
      <Themes />
      {isDesktop && <OpenAtLogin host={host} />}
      <SessionLimit />
      <OfflineData />
      {isDesktop && (
        <>
          <Cache host={host} />
          <Gpu host={host} />
        </>
      )}
      <Shortcuts />
      <Classes />
      <TextSearch />
      <MessageSwitches />
    </div>
  );
}
