import type { ScreenShotResult } from '../../../host/channel';
import { fromHere } from '../../shared/answers/here';
import zxFuns from '../../shared/host/zx-funs';
import { getText } from '../../shared/lang';
import { toast } from '../../shared/widgets/toast';

const NOTICE_SECONDS = 10;
/** The main window needs a moment to come back after it hid for the picture. */
const RETURN_MS = 400;
const ON_CLIPBOARD = 1;
const NOT_STARTED = -1;

function askForPermission(): void {
  toast.error({
    duration: NOTICE_SECONDS,
    closable: true,
    content: (
      <>
        <b>{getText('screenshot.noPermission', '您还没为Pellin开启屏幕录制权限。')}</b>
        <p>
          {getText(
            'screenshot.howToPermit',
            '请先到“系统偏好设置/安全性与隐私/隐私/屏幕录制”中为Pellin授权。',
          )}
        </p>
      </>
    ),
  });
  // The system lists a program there only once it has tried.
  void zxFuns.getDesktopCapturerSources({
    fetchWindowIcons: false,
    disableNtvAddon: true,
    thumbnailSize: { width: 5, height: 5 },
  });
}

/** Puts a picture that was just taken into the message that the user writes. */
export function onScreenShot(_event: unknown, result: ScreenShotResult): void {
  const { code, jietuHideWin, isActive } = result;
  if (code === 'no permission') askForPermission();
  if (code === NOT_STARTED)
    toast.error({ content: getText('screenshot.notStarted', '截图工具无法启动') });
  if (code !== ON_CLIPBOARD || !(jietuHideWin || isActive) || !window._msgInputCom) return;
  // The editor needs the focus to take the picture: the button that was pressed still has it.
  const isStillHere = fromHere();
  const paste = () => {
    if (!isStillHere()) return;
    window._msgInputCom?.focus();
    void zxFuns.execPaste();
  };
  if (jietuHideWin) setTimeout(paste, RETURN_MS);
  else paste();
}
