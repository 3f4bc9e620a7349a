/*
 * Carries out requests that concern the whole application: start at login, theme, graphics switch,
 * restart, media access, and the counts on dock, taskbar and tray. Incoming data is narrowed
 * first, and unknown values mostly fall back to a default instead of failing. The graphics
 * operations call one another through `main.bridge`, so it must be set before they run, and they
 * keep their choice in `main.localSetting`.
 */
import { join } from 'node:path';
import { app, nativeImage, nativeTheme, systemPreferences } from 'electron';
import { assetsPath, dockIconErrPath, dockIconPath } from '../../config';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { fields, text } from '../util/read';
import { reason } from '../util/run-program';
import { operations, type Sent } from './operations';

/**
 * Short names for the built-in icons; `setDockIcon` takes any other text as the icon itself.
 */
const dockIcons: Record<string, string> = { def: dockIconPath, err: dockIconErrPath };

/** Operations on the application as a whole. */
export function applicationOperations(main: MainLogic) {
  return operations({
    setOpenAtLogin(data: Sent<boolean>): boolean {
      // The entry gets no name: with one, the state couldn't be read back.
      app.setLoginItemSettings({ openAtLogin: data === true });
      // Read back from the system, so the answer is the state that holds now, which may differ
      // from the one requested.
      return app.getLoginItemSettings().openAtLogin;
    },
    getOpenAtLogin: (): boolean => app.getLoginItemSettings().openAtLogin,

    updateThemeInfo(data: Sent<{ themeMode: string }>): string {
      const { themeMode } = fields(data);
      // Anything but "light" or "dark", a missing value included, follows the system.
      const mode = themeMode === 'light' || themeMode === 'dark' ? themeMode : 'system';
      nativeTheme.themeSource = mode;
      return mode;
    },

    appendCmdLineSwitch(data): void {
      const { name, value } = fields(data);
      app.commandLine.appendSwitch(text(name), text(value));
    },
    removeCmdLineSwitch(data): void {
      app.commandLine.removeSwitch(text(fields(data).name));
    },

    /** Windows 7 and 8. */
    isWindowsAndLower10: (): boolean => system.isWindows && system.release.startsWith('6.'),
    /** Takes effect at the next start. */
    disableGpu(data: Sent<boolean>): boolean {
      const isOff = data === true;
      const gpuSwitch = { name: 'disable-gpu' };
      if (isOff) main.bridge.appendCmdLineSwitch(gpuSwitch);
      else main.bridge.removeCmdLineSwitch(gpuSwitch);
      // The switch belongs to this process alone. The stored flag carries the choice over to the
      // next start, where `hasDisableGpu` reads it.
      main.localSetting.set('disable-gpu-flag', isOff);
      return isOff;
    },
    hasDisableGpu(): boolean {
      const stored = main.localSetting.get('disable-gpu-flag');
      // `undefined` means that nothing was ever stored; then the system decides. Release
      // "6.1.7601" gives true, "10.0.19045" false. A stored false is respected on old systems too.
      return stored === undefined ? main.bridge.isWindowsAndLower10() : stored === true;
    },
    // Applies the stored choice, or the default, by way of `disableGpu`. That stores it as well,
    // so after the first run the default is no longer consulted.
    automatableGpu: (): boolean => main.bridge.disableGpu(main.bridge.hasDisableGpu()),

    relaunch(): void {
      // This only arranges for a new instance once the present one ends, so the exit must follow.
      // `app.exit` closes windows without asking them, so a page can't hold up the restart.
      app.relaunch();
      app.exit(0);
    },

    isEmojiPanelSupported: (): boolean => app.isEmojiPanelSupported(),
    showEmojiPanel: (): void => app.showEmojiPanel(),

    getMediaAccessStatus(data: Sent<'microphone' | 'camera' | 'screen'>): string {
      // An unknown kind is treated as the microphone.
      const type = (['camera', 'screen'] as const).find((known) => known === data) ?? 'microphone';
      return systemPreferences.getMediaAccessStatus(type);
    },
    async askForMediaAccess(data: Sent<'microphone' | 'camera'>): Promise<boolean> {
      const type = data === 'camera' ? 'camera' : 'microphone';
      // Only macOS lets a program ask; elsewhere the user decides in the system's settings.
      return system.isMac
        ? systemPreferences.askForMediaAccess(type)
        : systemPreferences.getMediaAccessStatus(type) === 'granted';
    },

    setDockIcon(data: Sent<string>): true | string {
      if (!app.dock) return 'This system has no dock';
      const icon = text(data);
      try {
        // "err" picks the built-in error icon, while other text is tried as a path. A failure to
        // load is caught, and its reason becomes the answer in place of `true`.
        app.dock.setIcon(dockIcons[icon] ?? icon);
        return true;
      } catch (error) {
        return reason(error);
      }
    },

    updateDock(data: Sent<number | string>): void {
      // Windows has no text badge, so a picture is laid over the taskbar button, with the count as
      // its description; null removes it. Elsewhere an empty text clears the dock's badge.
      if (system.isWindows) main.mainWindow?.setOverlayIcon(badge(data), countText(data));
      else app.dock?.setBadge(countText(data));
    },
    dockBounce(data: Sent<'informational' | 'critical'>): void {
      app.dock?.bounce(data === 'critical' ? 'critical' : 'informational');
    },
    updateTray(data: Sent<number | string>): void {
      main.tray?.setTitle(countText(data));
    },
  });
}

/** Counts come as numbers, above 99 also as the text "99+". */
function countText(count: unknown): string {
  // 0, null and undefined give an empty text, which clears a badge or title.
  return count ? String(count) : '';
}

function badge(data: unknown): Electron.NativeImage | null {
  // `parseInt` reads "99+" as 99, and an empty text gives NaN, which becomes 0 and so no picture.
  // 5 picks `Badge_5.png`; from 10 on it is `Badge_9plus.png`.
  const count = Number.parseInt(countText(data), 10) || 0;
  if (count <= 0) return null;
  const name = count > 9 ? 'Badge_9plus.png' : `Badge_${count}.png`;
  return nativeImage.createFromPath(join(assetsPath, name));
}
