/*
 * Draws the panel of apps: the pinned ones, then one category at a time, both through AppItems,
 * which gets openInTab passed down to it. Mounting starts loadAppList, hands the same load to the
 * parent through bindLoadApps and sets a timer for one more. What is drawn then follows appsStore:
 * the spinner while it loads, the error with a retry link, or else the two lists. Loading replaces
 * the whole panel and unmounts Categories, so the chosen category is held one level up.
 */
import './apps.css';
import { Loading } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { useEffect, useRef, useState } from 'react';
import { getText } from '../../shared/lang';
import { RetryLink } from '../../shared/widgets/retry-link';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import workbench from '../store';
import { Strip, scrollTo } from '../strip';
import { MoreMenu } from '../strip/more-menu';
import type { AppToOpen } from '../tabs/tabs';
import { AppItems } from './items';
import { showManageDialog } from './manage';

/**
 * One hour. It feeds a setTimeout, so it brings a single further load per mount, not a repeated
 * one.
 */
const RELOAD_AFTER_MS = 3_600_000;

const { appsStore } = workbench.store;
const { loadAppList } = workbench.action.appsAction;

interface CategoriesProps extends Pick<PanelProps, 'openInTab'> {
  /** The chosen category. */
  name: string;
  setName(name: string): void;
}

/** All apps, one category at a time. */
const Categories = observer(function Categories({ name, setName, openInTab }: CategoriesProps) {
  // Indexes into sortsArr, as Strip reports them. They fit because Strip gets exactly one child
  // per category, in the order of sortsArr.
  const [hidden, setHidden] = useState<readonly number[]>([]);
  const strip = useRef<HTMLDivElement>(null);
  const { sortsArr } = appsStore;
  // The name is empty at first, and a new load may have dropped the chosen category; both fall
  // back to the first one. Only an empty sortsArr leaves this undefined, and this return has to
  // stay below the hooks, which must run in each render.
  const current = sortsArr.find((category) => category.name === name) ?? sortsArr[0];
  if (!current) {
    return <p className="hint">{getText('workbench.none', '您暂时没有可用的应用')}</p>;
  }
  // Marks the "more" menu as active when the chosen tab is itself out of view, so that the choice
  // can still be seen.
  const isHidden = hidden.includes(sortsArr.indexOf(current));
  const more = getText('workbench.more', '更多');
  return (
    <>
      <div className="workbench-sorts" ref={strip}>
        <Strip
          className="tabs-pane-head"
          label={getText('workbench.all', '全部应用')}
          onHidden={setHidden}
        >
          {sortsArr.map((category) => (
            <button
              key={category.name}
              type="button"
              role="tab"
              className={classNames('item-title', category === current && 'active')}
              title={category.name}
              aria-selected={category === current}
              onClick={() => setName(category.name)}
            >
              {category.name}
            </button>
          ))}
        </Strip>
        {hidden.length > 0 && (
          <MoreMenu
            className={classNames(isHidden && 'active')}
            title={more}
            trigger={
              <>
                {more}&nbsp;
                <SvgIcon type="icongengduo" />
              </>
            }
          >
            {(close) =>
              sortsArr.map(
                (category, index) =>
                  hidden.includes(index) && (
                    <div key={category.name}>
                      <button
                        type="button"
                        role="menuitem"
                        className={classNames('one-line', category === current && 'active')}
                        onClick={() => {
                          setName(category.name);
                          close();
                          // The index counts all categories, not just the hidden ones, so it also
                          // finds the tab: with hidden [3, 4], the second entry has index 4 and
                          // scrolls to the fifth tab. The menu's entries have the role menuitem
                          // and don't disturb the count.
                          scrollTo(strip.current?.querySelectorAll('[role=tab]')[index]);
                        }}
                      >
                        {category.name}
                      </button>
                    </div>
                  ),
              )
            }
          </MoreMenu>
        )}
      </div>
      <AppItems ids={current.apps} openInTab={openInTab} />
    </>
  );
});

interface PanelProps {
  openInTab(app: AppToOpen): void;
  /** Gets what loads the list again. */
  bindLoadApps(load: () => void): void;
}

/** The apps of the organisation, with those on top that the user has pinned. */
export const WorkbenchAppsPanel = observer(function WorkbenchAppsPanel(props: PanelProps) {
  const { openInTab } = props;
  // Kept here, since nothing else stays on the screen while the list loads anew.
  const [category, setCategory] = useState('');
  // The effect below depends on this function. If it changed with each render, each render would
  // load the list again and restart the timer.
  const bind = useStable(props.bindLoadApps);
  useEffect(() => {
    const load = () => void loadAppList();
    load();
    bind(load);
    const timer = setTimeout(load, RELOAD_AFTER_MS);
    // Without this, the timer would still start a load after the panel has gone.
    return () => clearTimeout(timer);
  }, [bind]);

  // Asked before errMsg, since an earlier error stays in the store until the new answer is there:
  // a retry thus shows the spinner and not the old text.
  if (appsStore.isLoading) return <Loading className="workbench-panel" />;
  // Loading sets this only while no apps are known. Once there are some, a failed reload leaves
  // them on the screen.
  if (appsStore.errMsg) {
    return (
      <div className="sdk-error" role="alert">
        <SvgIcon type="app-gone" />
        <p>{appsStore.errMsg}</p>
        <RetryLink onClick={() => void loadAppList()} />
      </div>
    );
  }
  return (
    <div className="workbench-panel">
      <h3>{getText('workbench.pinned', '常用应用')}</h3>
      <AppItems ids={appsStore.stickAppIds} openInTab={openInTab}>
        <li>
          <button
            type="button"
            className="workbench-app manage"
            title={getText('workbench.manageTip', '设置常用应用')}
            onClick={showManageDialog}
          >
            <span className="app-icon-box">
              <SvgIcon type="iconshezhi1" />
            </span>
            <span>{getText('workbench.manage', '管理常用')}</span>
          </button>
        </li>
      </AppItems>
      <h3>{getText('workbench.all', '全部应用')}</h3>
      <Categories name={category} setName={setCategory} openInTab={openInTab} />
    </div>
  );
});
