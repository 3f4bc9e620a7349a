/*
 * Wraps the rc-switch toggle with the kit's class prefix, which a caller's own `prefixCls`
 * overrides.
 */
import RcSwitch from 'rc-switch';
import type { ComponentProps } from 'react';
import { prefix } from '../../config/prefix';

export type SwitchProps = ComponentProps<typeof RcSwitch>;

export function Switch(props: SwitchProps) {
  return <RcSwitch prefixCls={`${prefix}-switch`} {...props} />;
}
