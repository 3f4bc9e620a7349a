import { Component, type ReactNode } from 'react';
import { messageFormat } from '../messages/summary';

interface GuardProps {
  /** The data that is drawn. If it changes, drawing is tried again. */
  of: unknown;
  /** Stands for what can't be drawn; else the line for messages that this client doesn't know. */
  other?: ReactNode;
  children: ReactNode;
}

const Unknown = () => messageFormat({ msg: {} }).text;

/**
 * Stands round everything that shows what others have written: a row, a bubble. What can't be drawn costs that
 * place alone, and not the whole page.
 */
export class Guard extends Component<GuardProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown): void {
    console.error('A message could not be drawn', error);
  }

  override componentDidUpdate(previous: GuardProps): void {
    if (this.state.hasFailed && previous.of !== this.props.of) this.setState({ hasFailed: false });
  }

  override render(): ReactNode {
    const { other = <Unknown />, children } = this.props;
    return this.state.hasFailed ? other : children;
  }
}
