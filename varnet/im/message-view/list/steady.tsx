import { Component, type ReactNode } from 'react';
import type { ReadingPlace } from './place';

interface SteadyProps {
  place: ReadingPlace;
  children: ReactNode;
}

/**
 * Holds the messages and keeps the reader's place. A class, since only `getSnapshotBeforeUpdate`
 * runs right before the page changes.
 */
export class Steady extends Component<SteadyProps> {
  override componentDidMount(): void {
    this.props.place.toEnd();
  }

  override getSnapshotBeforeUpdate() {
    return this.props.place.hold();
  }

  override componentDidUpdate(
    _props: SteadyProps,
    _state: unknown,
    held: ReturnType<ReadingPlace['hold']>,
  ): void {
    this.props.place.keep(held);
  }

  override render(): ReactNode {
    return this.props.children;
  }
}
