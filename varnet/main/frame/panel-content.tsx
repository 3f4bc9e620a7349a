import { observer } from 'mobx-react';
import { store } from '../store';
import { NavBundlePanel } from './nav-bundle-panel';

/** The body of the main frame: one panel for each tab that has a module. */
export const PanelContent = observer(function PanelContent() {
  const { mainNavs, currNav } = store.state.mainInfo;
  return (
    <div className="panel-content">
      {mainNavs.map(
        ({ key, js, init }) =>
          js && <NavBundlePanel key={key} data={{ key, js, init, isCurr: key === currNav.key }} />,
      )}
    </div>
  );
});
