import { createRef } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { PanelMenu, type PanelMenuHandle, type PanelMenuProps } from '../shared/widgets/panel-menu';

/** Shows a menu in a block of its own at the end of the page; it takes the block away when it closes. */
export function dropdown(props: PanelMenuProps): PanelMenuHandle | null {
  const container = document.createElement('div');
  document.body.append(container);
  const menu = createRef<PanelMenuHandle>();
  const root = createRoot(container);
  flushSync(() => root.render(<PanelMenu {...props} root={container} ref={menu} />));
  return menu.current;
}
