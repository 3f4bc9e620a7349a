import type { MouseEventHandler, ReactNode } from 'react';
import { prefix } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { type Glyph, Icon } from '../icon';

interface CircleProps {
  className?: string;
  children?: ReactNode;
  onClick?: MouseEventHandler;
}

export const Circle = ({ className, children, onClick }: CircleProps) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: its row tells what is ticked, and hears the keys
  // biome-ignore lint/a11y/useKeyWithClickEvents: as above
  <span className={classNames(`${prefix}-circle`, className)} onClick={onClick}>
    {children}
  </span>
);

const GLYPHS: Readonly<Record<string, Glyph>> = { '1': 'check', '2': 'minus' };

interface CheckedProps {
  /** -1 a cross that removes, 1 ticked, 2 partly; anything else is an empty circle. */
  type?: number | string;
  show?: boolean;
  className?: string;
  onClick?: MouseEventHandler;
}

export function Checked({ type = 0, show = true, className, onClick }: CheckedProps) {
  if (!show) return null;
  if (Number(type) === -1) return <Icon type="close" onClick={onClick} />;
  const glyph = GLYPHS[type];
  return (
    <Circle className={className} onClick={onClick}>
      {glyph && <Icon type={glyph} />}
    </Circle>
  );
}

/** The mark at the end of a row. */
export const Tick = ({ type, onClick }: Pick<CheckedProps, 'type' | 'onClick'>) => (
  <Checked
    type={type}
    className={classNames('tree-checkbox', type !== undefined && type in GLYPHS && 'selected')}
    onClick={onClick}
  />
);
