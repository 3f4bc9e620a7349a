/*
 * Draws the column with the conversations and decides what stands in it: placeholders, rows, or
 * the reason why there are none. The state of loading comes from `useSessionList`, the rows and
 * the part they belong to from `shownList`, and both are read anew with each drawing of
 * `SessionListAside`. The same `refresh` serves the retry after a failure and the button below the
 * last row. The search and the calls are wrapped in `memo`, as the column itself is drawn often.
 */
import { Button, Loading as Spinner } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type MouseEvent, memo } from 'react';
import main from '../../main';
import { choosePlace } from '../../shared/answers/here';
import { useRenewed } from '../../shared/answers/renewal';
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { useAsideWidth } from '../../shared/widgets/aside-width';
import { LoadFailed } from '../../shared/widgets/list-state';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { loadingImage } from '../../shared/widgets/toast';
import { ToolButton } from '../../shared/widgets/tool-button';
import { store } from '../store';
import { CallsPanel } from './calls';
import { chooseConvClassSessions } from './classes/choose-sessions';
import { ConvClassTabs } from './classes/tabs';
import { SessionList } from './list';
import { useSessionList } from './loading';
import { useScrollToSession } from './scroll-to';
import { type ShownList, shownList } from './shown';
import { MsgTrainBar, MsgTrainPanel, openPanel } from './train';
import './aside.css';

/** As many rows as a small window shows. */
const PLACEHOLDERS = [55, 40, 60, 45, 50, 35, 65, 40];

const Loading = () => (
  <ul className="ses-loading" aria-busy aria-label={getText('sessionList.loading', '会话加载中')}>
    {PLACEHOLDERS.map((width, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they never change
      <li key={place}>
        <i />
        <b style={{ width: `${width}%` }} />
      </li>
    ))}
  </ul>
);

/**
 * As long as `foldConv.curr` is "group", `activeRows` counts the entry of the folded groups as
 * open, so going back has to clear it. `setCurrent` gets no id here, and nobody waits for it.
 */
function leaveFolded(): void {
  choosePlace();
  mainAction()?.msgTrain.setFoldConvCurr(null);
  void store.action.session.setCurrent();
}

function FoldedHead() {
  useRenewed('confs');
  return (
    <div className="fold-head">
      <ToolButton
        icon="icon-plugin_return"
        title={getText('sessionList.back', '返回')}
        onClick={leaveFolded}
      />
      {getText('sessionPage.foldedGroups', '折叠的群聊')}
    </div>
  );
}

interface NothingProps extends Pick<ShownList, 'part'> {
  /** A list that couldn't be fetched isn't an empty one. */
  hasFailed: boolean;
  retry(): void;
}

/** Why there is nothing. */
function Nothing({ part, hasFailed, retry }: NothingProps) {
  // A failure is told only for the whole list. Inside the folded groups or a class, `part` is set,
  // and the reason of that part is given instead.
  if (hasFailed && !part)
    return <LoadFailed text={getText('sessionList.failed', '会话加载失败')} retry={retry} />;
  // Functions, so that only the text that is shown gets looked up. No `part` means the whole list.
  const reasons = {
    folded: () => getText('sessionList.noneFolded', '暂无折叠的群聊'),
    class: () => getText('sessionList.noneInClass', '该分组下暂无会话'),
    all: () => getText('sessionList.none', '暂无会话'),
  };
  return (
    <p className="ses-none">
      <SvgIcon type="iconxiaoxi" />
      {reasons[part ?? 'all']()}
    </p>
  );
}

interface MembersProps {
  ofClass: NonNullable<ShownList['ownClass']>;
  isEmpty: boolean;
}

/**
 * Passes no second argument to `chooseConvClassSessions`, so the choice is stored at once. The row
 * in the dialog for the classes passes one and keeps the choice in its draft.
 */
function Members({ ofClass, isEmpty }: MembersProps) {
  useRenewed('confs');
  return (
    <div className="ses-manage">
      <Button
        type={isEmpty ? 'primary' : undefined}
        onClick={() => void chooseConvClassSessions(ofClass)}
      >
        {isEmpty
          ? getText('convClass.addSessions', '添加会话')
          : getText('convClass.chooseSessions', '管理会话')}
      </Button>
    </div>
  );
}

interface RefreshButtonProps {
  isBusy: boolean;
  /** Answers whether there is a new list. */
  refresh(): Promise<boolean>;
}

/** Stands below the last row. What is new in the list is seen at its top. */
function RefreshButton({ isBusy, refresh }: RefreshButtonProps) {
  const title = getText('sessionList.refresh', '刷新会话列表');
  // Goes to the top only after a new list, and only if the position is the one from before:
  // pressed at 900 and still at 900, it jumps to 0; moved to 500 meanwhile, it stays at 500.
  // `currentTarget` is taken out of the event right away, because React clears it once the handler
  // has returned, which is at the first `await`.
  async function press({ currentTarget }: MouseEvent): Promise<void> {
    // The position is read from and written to the direct parent, so an element put around the
    // button would break the jump to the top.
    const area = currentTarget.parentElement;
    const before = area?.scrollTop;
    // If the user has scrolled meanwhile, the list stays there.
    if ((await refresh()) && area?.scrollTop === before && area) area.scrollTop = 0;
  }
  return (
    <button
      type="button"
      className="ses-refresh"
      title={title}
      aria-label={title}
      aria-busy={isBusy}
      disabled={isBusy}
      onClick={press}
    >
      {isBusy ? (
        <img className="icon" src={loadingImage} alt="" />
      ) : (
        <SvgIcon type="refresh_normal" />
      )}
    </button>
  );
}

// The list is drawn with each message, and what stands around it isn't.
const Head = memo(() => (
  <header>
    <main.Search />
  </header>
));
/**
 * Takes no props, so a new drawing of the column doesn't reach it; its own state still does.
 */
const Calls = memo(CallsPanel);

/** The column of the conversations. */
export const SessionListAside = observer(function SessionListAside() {
  const { isLoading, hasFailed, refresh } = useSessionList();
  const width = useAsideWidth();
  useScrollToSession();
  const shown = shownList();
  const { rows, part, isWhole, ownClass } = shown;
  const isEmpty = rows.length === 0;
  // Behind a panel the list keeps its place.
  const isPanelOpen = openPanel() !== undefined;
  // An open panel only adds a class: `SessionList` is still rendered, where taking it out would
  // lose its state.
  const className = classNames(isEmpty && 'im-list-empty', isPanelOpen && 'im-list-hide');
  // The placeholders stand in only while there are no rows yet. With rows on the screen a refresh
  // leaves them there, and just the button turns busy and can't be pressed again.
  return (
    <aside className="side-column im-aside" {...width}>
      <Head />
      <MsgTrainBar />
      {!isPanelOpen && (part === 'folded' ? <FoldedHead /> : <ConvClassTabs />)}
      {Boolean(window._wvq_show_ses_loading) && <Spinner visible={isLoading} />}
      <div className="im-aside-body">
        {isLoading && isEmpty ? (
          <Loading />
        ) : (
          <SessionList rows={rows} className={className}>
            {isEmpty && (
              <Nothing part={part} hasFailed={hasFailed} retry={() => void refresh('use')} />
            )}
            {ownClass && <Members ofClass={ownClass} isEmpty={isEmpty} />}
            {isWhole && <RefreshButton isBusy={isLoading} refresh={() => refresh('use')} />}
          </SessionList>
        )}
        <MsgTrainPanel />
      </div>
      <Calls />
    </aside>
  );
});
