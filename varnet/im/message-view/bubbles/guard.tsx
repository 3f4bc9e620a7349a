import { Component, type ReactNode } from 'react';
import type { BubbleProps } from '../item';
import { PlaceholderMessage } from './placeholder';

interface GuardProps {
  message: BubbleProps;
  children: ReactNode;
}

/** Messages come from anybody. One that no bubble can draw costs a line, and not the whole page. */
export class BubbleGuard extends Component<GuardProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown): void {
    console.error('A message could not be drawn', error);
  }

  /** It may have been edited since. */
  override componentDidUpdate(previous: GuardProps): void {
    const isOther = previous.message.data.msg !== this.props.message.data.msg;
    if (isOther && this.state.hasFailed) this.setState({ hasFailed: false });
  }

  override render(): ReactNode {
    const { message, children } = this.props;
    return this.state.hasFailed ? <PlaceholderMessage {...message} /> : children;
  }
}
