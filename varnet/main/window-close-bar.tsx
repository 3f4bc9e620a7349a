import { useEffect, useState } from 'react';
import { getText } from '../shared/lang';
import { SvgIcon } from '../shared/svg-icon';
import zxFuns from '../shared/zx-funs';

/** The window's own buttons, where the system draws none. */
export function WindowCloseBar({ canMaximize }: { canMaximize: boolean }) {
  const [isMaximized, setMaximized] = useState(false);

  useEffect(() => {
    let isGone = false;
    const onChange = (_: unknown, value: boolean) => setMaximized(value);
    zxFuns.receive('maximizedChange', onChange);
    void zxFuns.isMaximized().then((value) => !isGone && setMaximized(Boolean(value)));
    return () => {
      isGone = true;
      zxFuns.delReceive('maximizedChange', onChange);
    };
  }, []);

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
