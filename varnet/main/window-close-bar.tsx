import { useEffect, useState } from 'react';
import { SvgIcon } from '../shared/svg-icon';
import { desktop } from './desktop';

/** The window's own buttons, where the system draws none. */
export function WindowCloseBar({ canMaximize }: { canMaximize: boolean }) {
  const [isMaximized, setMaximized] = useState(false);
  const host = desktop();

  useEffect(() => {
    let isGone = false;
    const onChange = (_: unknown, value: boolean) => setMaximized(value);
    host?.receive('maximizedChange', onChange);
    void host?.isMaximized().then((value) => !isGone && setMaximized(Boolean(value)));
    return () => {
      isGone = true;
      host?.delReceive('maximizedChange', onChange);
    };
  }, [host]);

  const button = (name: string, title: string, icon: string, onClick: () => unknown) => (
    <button type="button" className={name} title={title} aria-label={title} onClick={onClick}>
      <SvgIcon type={icon} />
    </button>
  );
  return (
    <div className="window-closebar">
      {button('win-minimize', '最小化', 'iconminimize-win', () => host?.minimize())}
      {canMaximize &&
        button(
          'win-maximize',
          isMaximized ? '复原' : '最大化',
          isMaximized ? 'icon-maximized-win' : 'iconmaximize-win',
          () => host?.maximizeToggle(),
        )}
      {button('win-close', '关闭', 'iconclose-win', () => host?.close())}
    </div>
  );
}
