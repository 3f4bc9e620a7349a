/*
 * Draws a check box whose state follows both the user's clicks and the owner's `checked`. The
 * state keeps the props object it was last settled with; comparing that with the current one tells
 * a render by the owner from one caused by a click.
 */
import './app-checkbox.css';
import { classNames } from 'component-kit/class-names';
import { type ChangeEvent, type ReactNode, useState } from 'react';
import { SvgIcon } from '../svg-icon';

type OnChange = (checked: boolean, event: ChangeEvent<HTMLInputElement>) => void;

interface AppCheckboxProps {
  checked?: boolean;
  defaultChecked?: boolean;
  disabled?: boolean;
  className?: string;
  title?: string;
  /** The label. */
  children?: ReactNode;
  onChange?: OnChange;
  callback?: OnChange;
}

/** A check box follows the user at once, and its owner's `checked` when there is one. */
export function AppCheckbox(props: AppCheckboxProps) {
  const { disabled = false, className, title, children, onChange, callback } = props;
  const [state, setState] = useState({
    props,
    checked: Boolean(props.checked ?? props.defaultChecked),
  });
  // A click re-renders with the same props object, so the user's choice stands. When the owner
  // renders again, the object is new and its `checked` wins, even if it still holds the old value.
  const isNew = state.props !== props && 'checked' in props;
  const checked = isNew ? Boolean(props.checked) : state.checked;
  // Set during rendering, so React renders again at once; the props then match, which ends the
  // repetition.
  if (isNew) setState({ props, checked });

  return (
    <label
      className={classNames('checkbox-wrap', disabled && 'checkbox-wrap-disable', className)}
      title={title}
    >
      <span className={classNames('checkbox-box', checked && 'checkbox-box-checked')}>
        <input
          type="checkbox"
          checked={checked}
          disabled={disabled}
          onChange={(event) => {
            const next = event.target.checked;
            // Stored before the callbacks run, so the box also changes when the owner does
            // nothing.
            setState({ props, checked: next });
            onChange?.(next, event);
            callback?.(next, event);
          }}
        />
        {checked && (
          <span className="checkbox-inner">
            <SvgIcon type="check" />
          </span>
        )}
      </span>
      {children && (
        <span className={classNames('checkbox-text', disabled && 'disable')}>{children}</span>
      )}
    </label>
  );
}
