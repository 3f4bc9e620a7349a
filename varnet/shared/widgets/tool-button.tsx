import { classNames } from 'component-kit/class-names';
import type { ComponentProps } from 'react';
import { SvgIcon } from './svg-icon';

interface ToolButtonProps extends Omit<ComponentProps<'button'>, 'type'> {
  icon: string;
  /** The button's name: only shown as a tooltip. */
  title: string;
}

/** A quiet button that is only an icon. */
export const ToolButton = ({ icon, className, ...props }: ToolButtonProps) => (
  <button type="button" className={classNames('tool', className)} {...props}>
    <SvgIcon type={icon} />
  </button>
);
