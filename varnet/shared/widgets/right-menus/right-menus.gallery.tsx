/*
 * Opens the page's one context menu from a right click and from two buttons, and a `PanelMenu` in
 * a React root of its own from a third. Entries of the context menu carry their own `onClick`, so
 * it gets no `callback`, whereas the `PanelMenu` reports the chosen entry through one.
 */
import { Button, Input } from 'component-kit';
import { createRoot } from 'react-dom/client';
import type { Specimen, SpecimenProps } from '../../../../gallery/entry';
import { PanelMenu } from '../panel-menu';
import { toast } from '../toast';
import { RightMenus } from './index';

function Show({ words }: SpecimenProps) {
  // Returns a handler and shows nothing yet, which is why the `callback` below calls the result at
  // once.
  const say = (content: string) => () => toast.info({ content, duration: 3 });
  const entry = (title: string) => ({ title, onClick: say(title) });
  const list = [
    [
      entry(words('复制', 'Copy')),
      entry(words('引用', 'Quote')),
      entry(words('转发', 'Forward')),
      { ...entry(words('存储中...', 'Saving...')), disable: true },
    ],
    [entry(words('收藏', 'Add to favourites')), entry(words('稍后处理', 'Deal with it later'))],
    [entry(words('撤回', 'Recall')), entry(words('删除', 'Delete'))],
  ];
  return (
    <div
      className="row"
      role="none"
      onContextMenu={(event) => {
        // Keeps the browser's own menu from opening as well.
        event.preventDefault();
        RightMenus.show({ top: event.clientY, left: event.clientX, list });
      }}
    >
      <Input placeholder={words('在此按右键', 'Right-click here')} />
      <Button
        onClick={({ currentTarget }) => {
          const { bottom: top, left } = currentTarget.getBoundingClientRect();
          // `topVDiff` counts only if the menu flips up. With the button's bottom at 700, a menu
          // 200 high and a page 800 high, 900 exceeds 797, so the top is 700 - 200 - 32 = 468 and
          // the menu ends 32 pixels above the button's bottom.
          RightMenus.show({ top, left, list, topVDiff: -32 });
        }}
      >
        {words('右键菜单', 'Context menu')}
      </Button>
      <Button onClick={({ clientX: left, clientY: top }) => RightMenus.show({ top, left })}>
        {words('空菜单', 'Empty menu')}
      </Button>
      <Button
        onClick={({ currentTarget }) => {
          const { bottom, left } = currentTarget.getBoundingClientRect();
          const root = document.body.appendChild(document.createElement('div'));
          createRoot(root).render(
            <PanelMenu
              arrow
              root={root}
              style={{ top: bottom + scrollY + 8, left }}
              list={[
                { text: words('转发名片', 'Send card') },
                { text: words('删除联系人', 'Remove contact') },
                { text: 'hidden', visible: false },
              ]}
              callback={({ text }) => say(String(text))()}
            />,
          );
        }}
      >
        {words('更多', 'More')}
      </Button>
    </div>
  );
}

export default {
  title: ['右键菜单与面板菜单', 'Context menu, panel menu'],
  Show,
} satisfies Specimen;
