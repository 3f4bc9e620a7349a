/*
 * Has the host take a screenshot and offers, in the menu beside the button, a switch for hiding
 * the window meanwhile. If a hotkey is configured, its name appears in the button's title and in
 * the menu.
 */
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { useLatest } from '../../../../shared/answers/latest';
import zxFuns from '../../../../shared/host/zx-funs';
import { getText } from '../../../../shared/lang';
import { bracketed, withNote } from '../../../../shared/lang/punctuation';
import { mainState } from '../../../../shared/page';
import { local } from '../../../../shared/page/storage';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { CheckItem, More } from './more';
import type { FooterTool } from './tool';

/**
 * Whether the client's window hides while a screenshot is taken. The host stores the setting; if it
 * refuses, the switch goes back.
 */
function useHideWindow(): [boolean, () => void] {
  const [hides, setHides] = useState(false);
  const latest = useLatest();
  useEffect(() => {
    local.remove('jietuHideWin'); // where earlier versions kept it
    // Until the host has answered the switch is off, and any answer but `true` leaves it off.
    void latest.use(zxFuns.getSnipHideWin(), (stored) => setHides(stored === true));
  }, [latest]);
  const flip = () => {
    setHides(!hides);
    // `hides` is the value from the drawing that was clicked. If it was false, the switch shows
    // true at once and the host is asked to store true; any answer but `true` puts false back.
    void latest.use(zxFuns.setSnipHideWin(!hides), (isStored) => {
      if (isStored !== true) setHides(hides);
    });
  };
  return [hides, flip];
}

const ScreenshotTool = observer(function ScreenshotTool() {
  const [hides, flip] = useHideWindow();
  const hotkey = mainState()?.mainInfo.hotkeysConf.openScreenShot;
  // Without a hotkey this stays falsy, so the title is the bare name and the menu has no note.
  const keys = hotkey && zxFuns.hotKeyName2Win(hotkey);
  const name = getText('messagePage.footer.button.screenshot', '截图');
  return (
    <span className="tool-pair">
      <ToolButton
        icon="iconcaijian"
        title={keys ? withNote(name, keys) : name}
        onClick={() => void zxFuns.openScreenShot({ type: 'btn' })}
      />
      <More title={getText('footerTools.shotChoices', '截图选项')}>
        {keys && (
          <div className="menu-note">
            {getText('footerTools.shot', '屏幕截图') + bracketed(keys)}
          </div>
        )}
        <CheckItem checked={hides} onClick={flip}>
          {getText('footerTools.hideWindow', '点击截图时隐藏当前窗口')}
        </CheckItem>
      </More>
    </span>
  );
});

export const screenshotTool: FooterTool = {
  id: 'screenshot',
  isShown: () => zxFuns.isDesktop,
  Tool: ScreenshotTool,
};
