/*
 * Lays out the meeting window: title bar, one page of participants with its paging, toolbar, and
 * an aside with the full list. On each render the stored users are put in order and `pageOf` picks
 * from them what the main area shows, while the aside gets them all. The page asked for and the
 * aside's visibility are kept here; minimizing and closing go up to the owner.
 */
import './window.css';
import { classNames } from 'component-kit/class-names';
import { front } from 'component-kit/front';
import { observer } from 'mobx-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { getText } from '../../../shared/lang';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { store } from '../../store';
import { inOrder, pageOf, type TilePage } from './order';
import { ParticipantList } from './participant-list';
import { ConferenceTitleBar } from './title-bar';
import { ConferenceToolbar } from './toolbar';

/**
 * Reports steps, not page numbers. On page 1 of 3 `back` is disabled and `next` sends 1; on page 1
 * of 1 both are disabled.
 */
function Paging({ page, onTurn }: { page: TilePage; onTurn(step: number): void }) {
  const { isSpeakerMode, pn, maxPn } = page;
  const buttons = {
    back: ['icon-plugin_return', getText('conference.previousPage', '上一页'), -1, pn <= 1],
    next: ['icon-plugin_go', getText('conference.nextPage', '下一页'), 1, pn >= maxPn],
  } as const;
  const button = ([icon, title, step, disabled]: (typeof buttons)['back' | 'next']) => (
    <ToolButton icon={icon} title={title} disabled={disabled} onClick={() => onTurn(step)} />
  );
  return (
    <div className={classNames('pcwb-paging', isSpeakerMode && 'is-hidden')}>
      {button(buttons.back)}
      <span>
        {pn}/{maxPn}
      </span>
      {button(buttons.next)}
    </div>
  );
}

interface ConferenceWinProps {
  /** False while the user writes elsewhere. */
  takesKeys: boolean;
  /** False while it is put aside, too. */
  isInFront: boolean;
  onMinimized(isMinimized: boolean): void;
  onClose(): void;
}

export const ConferenceWin = observer(function ConferenceWin(props: ConferenceWinProps) {
  const { takesKeys, isInFront, onMinimized, onClose } = props;
  const { conference } = store.state;
  // The aside starts open unless `window.isWidget` is set; later changes of that flag have no
  // effect here.
  const [asideVisible, setAsideVisible] = useState(!window.isWidget);
  // Sums up the steps taken from 0. The number on display is the `pn` that `pageOf` gives back,
  // not this one.
  const [pageNumber, setPageNumber] = useState(0);
  const box = useRef<HTMLElement>(null);
  // A dialog that is open by now would keep the user from muting himself or hanging up.
  useLayoutEffect(() => {
    // What `front.cover` returns serves as the cleanup, run when `isInFront` turns false or the
    // window unmounts. As a layout effect this happens before the browser paints.
    return isInFront && box.current ? front.cover(box.current) : undefined;
  }, [isInFront]);
  // The window takes the focus, since the user has called or answered: keys would otherwise go into
  // the editor below it, unseen.
  useEffect(() => {
    // The section can take the focus only because of its `tabIndex` of -1, which also keeps it out
    // of the Tab order.
    if (takesKeys && box.current && front.isFree(box.current))
      box.current.focus({ preventScroll: true });
  }, [takesKeys]);
  const users = inOrder(conference.users, conference);
  const page = pageOf(users, conference.speakerUid, pageNumber);
  const title = getText('conference.participants', '会议参与者');
  return (
    <section
      ref={box}
      tabIndex={-1}
      className={classNames('pcwb', !asideVisible && 'no-aside')}
      aria-label={getText('conference.window', '会议')}
    >
      <ConferenceTitleBar area={box} onMinimized={onMinimized} onClose={onClose} />
      <div className="pcwb-main">
        <ParticipantList list={page.list} />
        <Paging page={page} onTurn={(step) => setPageNumber((number) => number + step)} />
        <ConferenceToolbar
          onClose={onClose}
          asideVisible={asideVisible}
          setAsideVisible={setAsideVisible}
        />
      </div>
      {asideVisible && (
        <aside className="pcwb-aside" aria-label={title}>
          <div className="pcwb-aside-head">
            <h3>
              {title} ({users.length})
            </h3>
            <button
              type="button"
              className="panel-link-default"
              onClick={() => setAsideVisible(false)}
            >
              {getText('conference.hide', '隐藏')}
            </button>
          </div>
          <ParticipantList list={users} isAside />
        </aside>
      )}
    </section>
  );
});
