/*
 * Gives the checkbox of rc-checkbox this kit's class prefix, unless the caller passes a
 * `prefixCls`.
 */
import RcCheckbox, { type CheckboxProps } from 'rc-checkbox';
import { prefixCheckbox } from '../../config/prefix';

export type { CheckboxProps };

export function Checkbox(props: CheckboxProps) {
  return <RcCheckbox prefixCls={prefixCheckbox} {...props} />;
}
