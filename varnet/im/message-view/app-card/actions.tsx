/*
 * Draws the buttons of a card from the app's unchecked action value, and hands the pressed one
 * back as the record that was read from it.
 */
import { classNames } from 'component-kit/class-names';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { coloursOf } from './colours';
import { lineOf } from './parts';

/** No honest card has more buttons. */
const MOST = 100;

interface ActionsProps {
  action: unknown;
  onActionClick(button: Rec): void;
}

export function AppCardActions({ action, onActionClick }: ActionsProps) {
  // Cutting comes before reading, so entries past the hundredth cost nothing. A value that yields
  // no entries leaves no empty bar behind.
  const buttons = list(action).slice(0, MOST).map(record);
  if (buttons.length === 0) return null;
  return (
    <div className="card-actions">
      {buttons.map((button, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: buttons may be alike
          key={index}
          type="button"
          className={classNames('kv-button one-line', text(button.bgcolor) && 'has-ground')}
          style={coloursOf(button)}
          title={lineOf(button.text)}
          onClick={() => onActionClick(button)}
        >
          {lineOf(button.text)}
        </button>
      ))}
    </div>
  );
}
