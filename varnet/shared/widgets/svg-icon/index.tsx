import './svg-icon.css';
import { classNames } from 'component-kit/class-names';
import type { KeyboardEvent, MouseEvent } from 'react';

interface SvgIconProps {
  /** A symbol of the page's icon sets, with or without "icon-". */
  type: string;
  className?: string;
  title?: string;
  /** For who can't see it: a title shows as well. */
  label?: string;
  onClick?(event: MouseEvent | KeyboardEvent): void;
  /** A second symbol drawn over the first. */
  child?: string;
}

function reference(name: string): string {
  const full = `icon-${name}`;
  const isShort = !document.getElementById(name) && document.getElementById(full);
  return isShort ? `#${full}` : `#${name}`;
}

export function SvgIcon({ type, className, title, label, onClick, child }: SvgIconProps) {
  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    onClick?.(event);
  };
  const button = onClick && { role: 'button', tabIndex: 0, onClick, onKeyDown: press };
  return (
    <svg
      className={classNames('icon', `svg-${type}`, className)}
      role={title || label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={title || label || onClick ? undefined : true}
      {...button}
    >
      {title && <title>{title}</title>}
      <use href={reference(type)} />
      {child && <use href={reference(child)} />}
    </svg>
  );
}
