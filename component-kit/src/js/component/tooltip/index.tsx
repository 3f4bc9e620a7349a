import type { ReactNode } from 'react';

export interface TooltipHookProps {
  title?: ReactNode;
  placement?: string;
  children?: ReactNode;
}

export interface TooltipProps extends TooltipHookProps {
  visible?: boolean;
}

export function Tooltip({ children }: TooltipProps): ReactNode {
  return children;
}

export function TooltipHook({ children }: TooltipHookProps): ReactNode {
  return children;
}
