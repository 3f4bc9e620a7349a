/*
 * Draws a `<div>` whose state is expressed in class names alone: `opacity` 6 gives `__opacity6`,
 * and without `visible` the element stays in the DOM with the `__hide` class.
 */
import type { HTMLAttributes, Ref } from 'react';
import { prefix } from '../../config/prefix';
import { classNames } from '../../util/class-names';

const prefixMask = `${prefix}-mask`;

export interface MaskProps extends HTMLAttributes<HTMLDivElement> {
  visible?: boolean;
  /** Tenths, 0 to 9. */
  opacity?: number | string;
  ref?: Ref<HTMLDivElement>;
}

/** Dims the whole window. */
export function Mask({ visible, opacity = 6, className, ...others }: MaskProps) {
  return (
    <div
      {...others}
      className={classNames(
        className,
        prefixMask,
        `${prefixMask}__opacity${opacity}`,
        !visible && `${prefixMask}__hide`,
      )}
    />
  );
}
