import { Fragment, type MouseEvent } from 'react';
import { lastInputWasKey } from '../../../shared/widgets/last-input';
import { RightMenus } from '../../../shared/widgets/right-menus';
import { store } from '../../store';

/** Those that are always at hand stand apart. */
const AT_HAND = 6;

interface PanelProps {
  onPick(name: string): void;
}

const Panel = ({ onPick }: PanelProps) => (
  <div className="emoji-reply-panel">
    {store.action.emo.getReplyEmojis().map(({ tips, url }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: some are offered twice
      <Fragment key={index}>
        {index === AT_HAND && <hr />}
        <button
          type="button"
          title={tips}
          // biome-ignore lint/a11y/noAutofocus: whoever has opened it with a key goes on with the keys
          autoFocus={index === 0 && lastInputWasKey()}
          onClick={() => onPick(tips)}
        >
          {url ? <img src={url} alt={tips} /> : `[${tips}]`}
        </button>
      </Fragment>
    ))}
  </div>
);

/** Offers the emoji that messages can be answered with. A click anywhere closes it. */
export function openPicker(event: MouseEvent, onPick: PanelProps['onPick'], onHide: () => void) {
  event.stopPropagation();
  const { left, bottom } = event.currentTarget.getBoundingClientRect();
  const isKey = event.detail === 0;
  RightMenus.show({
    left: isKey ? left : event.pageX,
    top: isKey ? bottom : event.pageY,
    className: 'has-emoji-reply-panel',
    content: <Panel onPick={onPick} />,
    onHide,
  });
}
