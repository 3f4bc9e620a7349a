import { classNames } from 'component-kit/class-names';
import type { MouseEvent, ReactNode } from 'react';

interface CardButtonProps {
  /** Without it the card leads nowhere. */
  onClick?(event: MouseEvent): void;
  className?: string;
  children: ReactNode;
}

/** A card that opens its page wherever it is clicked, except on the buttons above it. */
export const CardButton = ({ onClick, className, children }: CardButtonProps) =>
  onClick ? (
    <button type="button" className={classNames('card-button', className)} onClick={onClick}>
      {children}
    </button>
  ) : (
    <div className={className}>{children}</div>
  );
