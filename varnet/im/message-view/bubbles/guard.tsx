import { Component, type ReactNode } from 'react';
import type { BubbleProps } from '../item';
import { PlaceholderMessage } from './placeholder';

interface GuardProps {
  /** What is drawn. Something else may do better. */
  of: unknown;
  /** Stands for what can't be drawn. */
  other: ReactNode;
  children: ReactNode;
}

class Guard extends Component<GuardProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown): void {
    console.error('A message could not be drawn', error);
  }

  override componentDidUpdate(previous: GuardProps): void {
    if (this.state.hasFailed && previous.of !== this.props.of) this.setState({ hasFailed: false });
  }

  override render(): ReactNode {
    return this.state.hasFailed ? this.props.other : this.props.children;
  }
}

interface BubbleGuardProps {
  message: BubbleProps;
  children: ReactNode;
}

/** Messages come from anybody. One that no bubble can draw costs a line, and not the whole page. */
export function BubbleGuard({ message, children }: BubbleGuardProps) {
  const { msg } = message.data;
  const line = (
    <Guard of={msg} other={null}>
      <PlaceholderMessage {...message} />
    </Guard>
  );
  return (
    <Guard of={msg} other={line}>
      {children}
    </Guard>
  );
}
