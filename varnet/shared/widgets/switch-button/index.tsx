/*
 * Draws a switch that keeps its position together with the props object it was drawn from.
 * Comparing that object with the current one tells a redraw by the owner from one caused by the
 * switch's own state.
 */
import './switch-button.css';
import { classNames } from 'component-kit/class-names';
import { type ReactNode, useState } from 'react';

interface SwitchButtonProps {
  checked?: boolean;
  /**
   * Read for the first state only, and only if `checked` is missing.
   */
  defaultChecked?: boolean;
  /** Labels inside the switch. */
  checkedChildren?: ReactNode;
  unCheckedChildren?: ReactNode;
  title?: string;
  disabled?: boolean;
  onChange?(checked: boolean): void;
}

/** A switch follows the user at once, and its owner's `checked` whenever that draws it again. */
export function SwitchButton(props: SwitchButtonProps) {
  const { checkedChildren, unCheckedChildren, title = '', disabled = false, onChange } = props;
  const [state, setState] = useState({
    props,
    checked: Boolean(props.checked ?? props.defaultChecked),
  });
  // After a flip the props are the same object, so the flip stands. If the owner then draws again
  // with `checked` false, the switch goes back to off.
  const { checked } = state.props === props ? state : { checked: Boolean(props.checked) };
  // Setting state while drawing is allowed here because the condition fails on the next pass.
  if (state.props !== props) setState({ props, checked });

  const flip = () => {
    setState({ props, checked: !checked });
    onChange?.(!checked);
  };
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      className={classNames(
        'switch-wrap',
        checked && 'switch-wrap-checked',
        disabled && 'switch-wrap-disabled',
      )}
      title={title}
      disabled={disabled}
      onClick={flip}
    >
      {checkedChildren && (
        <span className="switch-inner">{checked ? checkedChildren : unCheckedChildren}</span>
      )}
    </button>
  );
}
