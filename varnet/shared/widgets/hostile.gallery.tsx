/*
 * Puts the `HOSTILE` text, and a name that starts with a right-to-left override, through the
 * widgets that show what others have written. The first button draws the widgets that stand in the
 * page; a second one then opens those that lie above it.
 */
import { Button } from 'component-kit';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { HOSTILE, type Specimen, type SpecimenProps } from '../../../gallery/entry';
import { innerHtml, msgTxt2html } from '../messages/html';
import { AppCheckbox } from './app-checkbox';
import { PanelMenu } from './panel-menu';
import { PanelTooltip } from './panel-tooltip';
import { RightMenus } from './right-menus';
import { Tabs } from './tabs';
import { toast } from './toast';
import { UserAvatar } from './user-avatar';

/** Such a name could turn all that follows it. */
const NAME = '\u202Ecba';

/**
 * Opens the toast and both menus at once, at different places, so that they can be compared side
 * by side.
 */
function openAll(): void {
  toast.error({ content: HOSTILE, closable: true });
  const root = document.body.appendChild(document.createElement('div'));
  const style = { top: 100, left: 100 };
  // `root` is both the React container and the block that the menu removes when it closes, so each
  // call makes a new one.
  createRoot(root).render(<PanelMenu root={root} style={style} list={[{ text: HOSTILE }]} />);
  RightMenus.show({ top: 300, left: 300, list: [[{ title: HOSTILE }]] });
}

function Show({ words }: SpecimenProps) {
  // Drawn only on request, since these texts take long to lay out.
  const [isShown, show] = useState(false);
  if (!isShown) return <Button onClick={() => show(true)}>{words('显示', 'Show')}</Button>;
  // The checkbox gets only the first 100 code units, the tabs and the tooltip the whole text. The
  // avatar's picture is an inline SVG, which needs no server.
  return (
    <>
      <div
        style={{ height: 66, width: '100%', overflow: 'hidden auto', overflowWrap: 'anywhere' }}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: what it shows is this very conversion
        dangerouslySetInnerHTML={innerHtml(
          msgTxt2html(`@${NAME}\u2004 ${HOSTILE}`, [{ uid: '1', name: NAME }]),
        )}
      />
      <UserAvatar
        type="1"
        name={HOSTILE}
        url="data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>"
      />
      <AppCheckbox>{HOSTILE.slice(0, 100)}</AppCheckbox>
      <div style={{ width: '100%' }}>
        <Tabs>
          <Tabs.TabPane title={HOSTILE} />
          <Tabs.TabPane title={words('已读', 'Read')} />
        </Tabs>
      </div>
      <PanelTooltip title={HOSTILE}>
        <span>{words('名字', 'Name')}</span>
      </PanelTooltip>
      <Button onClick={openAll}>{words('菜单与通知', 'Menus and toast')}</Button>
    </>
  );
}

export default { title: ['怪异文字', 'Hostile texts'], Show } satisfies Specimen;
