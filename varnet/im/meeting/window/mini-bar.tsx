/*
 * Shows the kind of meeting and its running time or waiting text in a small bar, with a handle and
 * a button that restores the window. As an observer it renders again when the store values it
 * reads change. It renders whether shown or not; `isShown` only decides about the focus here.
 */
import { observer } from 'mobx-react';
import { useEffect, useRef } from 'react';
import { getText } from '../../../shared/lang';
import { lastInputWasKey } from '../../../shared/widgets/last-input';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { store } from '../../store';
import { CONFERENCE_MEDIA_VIDEO } from '../../store/meetings/constants';
import { elapsed } from './elapsed';
import { useHandle } from './title-bar';

interface MiniBarProps {
  isShown: boolean;
  onMinimized(isMinimized: boolean): void;
}

/** What is left of a meeting that the user has put aside. */
export const ConferenceMiniBar = observer(function ConferenceMiniBar(props: MiniBarProps) {
  const { text, className } = elapsed();
  const bar = useRef<HTMLElement>(null);
  const handle = useHandle<HTMLElement>(bar);
  // If the meeting was put aside by key, the bar gets the focus, and gives it back.
  useEffect(() => {
    // After a click the focus stays where it is.
    if (!props.isShown || !lastInputWasKey()) return;
    // Read before the focus moves, as this is the element to return to.
    const { activeElement: pressed } = document;
    bar.current?.querySelector<HTMLElement>('.tool')?.focus();
    // Runs when the bar is hidden again or removed, and only if it had taken the focus.
    return () => {
      if (pressed instanceof HTMLElement) pressed.focus();
    };
  }, [props.isShown]);
  const isVideo = store.state.conference.media === CONFERENCE_MEDIA_VIDEO;
  // Completes the text key, so a video meeting asks for
  // `messagePage.footer.button.videoConference`.
  const kind = isVideo ? 'videoConference' : 'conference';
  const title = getText(`messagePage.footer.button.${kind}`, 'Network meeting');
  return (
    <section ref={bar} className="conference-mini-bar" aria-label={title}>
      <i ref={handle} title={getText('conference.drag', '拖动')} />
      <SvgIcon type={isVideo ? 'iconshipinhuiyi1' : 'iconyuyinhuiyi'} />
      <div>
        <b className="one-line" title={title}>
          {title}
        </b>
        <small className={className}>{text}</small>
      </div>
      <ToolButton
        icon="icn_restore"
        title={getText('conference.restore', '还原')}
        onClick={() => props.onMinimized(false)}
      />
    </section>
  );
});
