/*
 * Draws an `<i>` whose glyph is chosen by a class built from `type`; other attributes pass through
 * to the element.
 */
import type { HTMLAttributes, Ref } from 'react';
import { prefixIcon } from '../../config/prefix';
import { classNames } from '../../util/class-names';

export type Glyph =
  | 'search'
  | 'folder'
  | 'folder-open'
  | 'company'
  | 'bag'
  | 'group'
  | 'stars'
  | 'success'
  | 'error'
  | 'warning'
  | 'caret-down'
  | 'check'
  | 'minus'
  | 'close'
  | 'loading'
  | 'mobile';

export interface IconProps extends HTMLAttributes<HTMLElement> {
  type: Glyph;
  ref?: Ref<HTMLElement>;
}

/** A glyph of the kit's icon font. */
export function Icon({ type, className, ...others }: IconProps) {
  // Without a `role` the icon is hidden from assistive software. The spread comes after that
  // default, so a caller's own `aria-hidden` wins.
  return (
    <i
      aria-hidden={others.role ? undefined : true}
      {...others}
      className={classNames(prefixIcon, className, `${prefixIcon}-${type}`)}
    />
  );
}
