/*
 * Draws a spinner with an optional tip, before any content given as children. `Loading.show` puts
 * the same spinner on a mask in a host of its own, which its caller has to remove.
 */
import type { ReactNode } from 'react';
import { prefixLoading } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { Icon } from '../icon';
import { Mask } from '../mask';
import { ShowDom } from '../super-dom';

export interface LoadingProps {
  size?: 'default' | 'small' | 'large';
  visible?: boolean;
  tip?: string;
  className?: string;
  wrapperClassName?: string;
  /** The content that is loading. */
  children?: ReactNode;
}

/** A spinner, alone or over what is loading. */
export function Loading(props: LoadingProps) {
  // `wrapperClassName` lands on the root, `className` only on the box around the children: without
  // children it has no effect. With `visible` false, spinner and tip stay in the DOM; only the
  // `__show` class goes and `aria-busy` turns false.
  const { size = 'default', visible = true, tip, className, wrapperClassName, children } = props;
  return (
    <div
      className={classNames(
        prefixLoading,
        wrapperClassName,
        `${prefixLoading}__${size}`,
        visible && `${prefixLoading}__show`,
      )}
      aria-busy={visible}
    >
      <div className={`${prefixLoading}--box`} role="status">
        <Icon type="loading" className={`${prefixLoading}--spin`} />
        {tip && <p>{tip}</p>}
      </div>
      {children && (
        <div className={classNames(className, `${prefixLoading}--children`)}>{children}</div>
      )}
    </div>
  );
}

/** Covers the window with a busy indicator until the answered host is removed. */
Loading.show = (): ShowDom => {
  // A new host for each call: two overlapping calls need two removals.
  const host = new ShowDom();
  host.init(
    <Mask visible opacity="0">
      <div className={`${prefixLoading}--mask-box`}>
        <Loading />
      </div>
    </Mask>,
  );
  return host;
};
