import { packConfig } from '../../shared/app-config';
import { Alerts } from './alerts';
import { DownloadFolder } from './download-folder';
import { Cache, Gpu, OpenAtLogin, WindowZoom } from './host-sections';
import type { HostSettings } from './host-settings';
import type { HotkeyEditor } from './hotkey-editor';
import { Hotkeys } from './hotkeys';
import { ThemeModes, Themes } from './themes';

/** All that the user can set, in the order of the screen. */
export function Preferences({ host, editor }: { host: HostSettings; editor: HotkeyEditor }) {
  const { isDesktop } = packConfig;
  return (
    <>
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
      {isDesktop && (
        <>
          <OpenAtLogin host={host} />
          <Cache host={host} />
          <Gpu host={host} />
        </>
      )}
    </>
  );
}
