/*
 * Draws a native button whose look comes from classes built on one prefix, for its kind, size and
 * state. The label sits in a box, behind a spinner while loading or else behind the icon, if there
 * is one.
 */
import type { MouseEventHandler, ReactNode, Ref } from 'react';
import { prefixButton } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { type Glyph, Icon } from '../icon';
import { Loading } from '../loading';

export interface ButtonProps {
  /** "primary", "danger" or "warning"; any other kind looks plain. */
  type?: string;
  size?: 'large' | 'small' | '';
  /** White, with the text in the colour of its kind. */
  default?: boolean;
  /**
   * Adds no class while `loading`, whose own class takes its place.
   */
  ghost?: boolean;
  /**
   * Disables the button as well, so clicks don't reach `onClick` until it ends.
   */
  loading?: boolean;
  icon?: Glyph | '';
  disabled?: boolean;
  className?: string;
  onClick?: MouseEventHandler<HTMLButtonElement>;
  children?: ReactNode;
  ref?: Ref<HTMLButtonElement>;
}

export function Button(props: ButtonProps) {
  // `default` is a reserved word and can't name a variable, so it is read from `props` below.
  const { type, size, ghost, loading, icon, disabled, className, onClick, children, ref } = props;
  return (
    <button
      ref={ref}
      type="button"
      className={classNames(
        prefixButton,
        className,
        type && `${prefixButton}--${type}`,
        size && `${prefixButton}__${size}`,
        props.default && `${prefixButton}__default`,
        loading ? `${prefixButton}__load` : ghost && `${prefixButton}__ghost`,
      )}
      disabled={disabled || loading}
      onClick={onClick}
    >
      <span className={`${prefixButton}--box`}>
        {loading && <Loading size="small" wrapperClassName={`${prefixButton}--icon`} />}
        {!loading && icon && <Icon type={icon} className={`${prefixButton}--icon`} />}
        <span>{children}</span>
      </span>
    </button>
  );
}
