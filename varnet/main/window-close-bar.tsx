/*
 * Draws minimise, maximise and close buttons that pass each click on to the host window through
 * zxFuns. Whether the window is maximised is asked on mounting and then follows the host's
 * maximizedChange event; that state decides the title and icon of the middle button. A click
 * doesn't set it, so the button changes only when the host reports.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '../shared/answers/latest';
import zxFuns from '../shared/host/zx-funs';
import { getText } from '../shared/lang';
import { SvgIcon } from '../shared/widgets/svg-icon';

/** The window's own buttons, where the system draws none. */
export function WindowCloseBar({ canMaximize }: { canMaximize: boolean }) {
  const [isMaximized, setMaximized] = useState(false);
  const latest = useLatest();

  useEffect(() => {
    const onChange = (_: unknown, value: boolean) => {
      // The event is newer than an answer still awaited from isMaximized(), which could otherwise
      // arrive afterwards and put back the old value.
      latest.stop();
      setMaximized(value);
    };
    zxFuns.receive('maximizedChange', onChange);
    void latest.use(zxFuns.isMaximized(), (value) => setMaximized(Boolean(value)));
    return () => zxFuns.delReceive('maximizedChange', onChange);
  }, [latest]);

  const button = (name: string, title: string, icon: string, onClick: () => unknown) => (
    <button type="button" className={name} title={title} aria-label={title} onClick={onClick}>
      <SvgIcon type={icon} />
    </button>
  );
  return (
    <div className="window-closebar">
      {button('win-minimize', getText('window.minimize', '最小化'), 'iconminimize-win', () =>
        zxFuns.minimize(),
      )}
      {canMaximize &&
        button(
          'win-maximize',
          isMaximized ? getText('window.restore', '复原') : getText('window.maximize', '最大化'),
          isMaximized ? 'icon-maximized-win' : 'iconmaximize-win',
          () => zxFuns.maximizeToggle(),
        )}
      {button('win-close', getText('window.close', '关闭'), 'iconclose-win', () => zxFuns.close())}
    </div>
  );
}
