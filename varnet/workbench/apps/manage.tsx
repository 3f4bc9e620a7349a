/*
 * Shows a dialog with the categories and, for the chosen one, its apps with a button each to pin
 * or unpin. Nothing is handed in and there is no step to confirm the whole: Body and PinButton
 * read the store themselves, and each press acts at once through pin or unpin. Both are observers,
 * so the open dialog follows changes of the store.
 */
import { Button } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useState } from 'react';
import { getText } from '../../shared/lang';
import { AppIcon } from '../../shared/widgets/app-icon';
import { ofLogin } from '../../shared/widgets/dialogs/own-layer';
import workbench, { type WorkbenchApp } from '../store';
import { hindrance } from './open-app';
import { isPinned, pin, unpin } from './pinning';
import { appsOf } from './shown';

/**
 * Whether the app is pinned is asked before its hindrance. A pinned app that can't run here thus
 * keeps a working remove button instead of a disabled one.
 */
const PinButton = observer(function PinButton({ app }: { app: WorkbenchApp }) {
  const { app_id: id } = app;
  if (isPinned(id)) {
    return (
      <Button size="small" className="remove" onClick={() => void unpin(id)}>
        {getText('workbench.unpin', '移出常用')}
      </Button>
    );
  }
  const isOff = hindrance(app) !== undefined;
  return (
    <Button size="small" disabled={isOff} onClick={() => pin(id)}>
      {isOff ? getText('workbench.unsupported', '暂不支持') : getText('workbench.pin', '设为常用')}
    </Button>
  );
});

const Body = observer(function Body() {
  const [index, setIndex] = useState(0);
  const { sortsArr } = workbench.store.appsStore;
  // The choice is kept as a position. If a reload leaves 3 categories while index is 5,
  // sortsArr[5] is undefined and the first one is shown; with no categories at all, current is
  // undefined and the list of apps stays empty.
  const current = sortsArr[index] ?? sortsArr[0];
  return (
    <>
      <ul className="add-sorts">
        {sortsArr.map((category, at) => (
          <li key={category.name}>
            <button
              type="button"
              className={classNames('one-line', category === current && 'active')}
              title={category.name}
              aria-pressed={category === current}
              onClick={() => setIndex(at)}
            >
              {category.name}
            </button>
          </li>
        ))}
      </ul>
      <ul className="add-apps">
        {appsOf(current?.apps).map((app) => (
          <li key={app.app_id}>
            <AppIcon logo_url={app.logo_url} />
            <span className="one-line" title={app.name}>
              {app.name}
            </span>
            <PinButton app={app} />
          </li>
        ))}
      </ul>
    </>
  );
});

/** The dialog in which the user chooses the apps that stand on top. */
export const showManageDialog = (): void => {
  // A click beside the dialog doesn't close it.
  ofLogin.show({
    className: 'workbench-add-modal',
    title: getText('workbench.manageTitle', '管理常用应用'),
    content: <Body />,
    btn: null,
    maskClosable: false,
  });
};
