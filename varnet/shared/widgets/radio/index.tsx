import './radio.css';
import { classNames } from 'component-kit/class-names';
import type { ChangeEvent, ReactNode } from 'react';

interface RadioProps {
  checked?: boolean;
  disabled?: boolean;
  /** Of the group, among whose members the arrow keys move. */
  name?: string;
  className?: string;
  /** The label. */
  children?: ReactNode;
  onChange?(event: ChangeEvent<HTMLInputElement>): void;
}

/** One of several choices. Its owner says which is chosen. */
export const Radio = (props: RadioProps) => {
  const { checked = false, disabled = false, name, className, children, onChange } = props;
  return (
    <label className={classNames('radio-wrap', disabled && 'radio-wrap-disable', className)}>
      <input
        type="radio"
        className="radio-box"
        name={name}
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange?.(event)}
      />
      {children}
    </label>
  );
};
