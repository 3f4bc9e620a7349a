import type { InputHTMLAttributes, ReactNode, Ref, TextareaHTMLAttributes } from 'react';
import { prefixInput } from '../../config/prefix';
import { classNames } from '../../util/class-names';

export interface InputProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'size' | 'prefix'> {
  size?: 'large' | 'default' | 'small';
  /** These six have no effect. */
  addonBefore?: ReactNode;
  addonAfter?: ReactNode;
  prefix?: ReactNode;
  suffix?: ReactNode;
  onPressEnter?: () => void;
  visible?: boolean;
  ref?: Ref<HTMLInputElement>;
}

/** A native text field in the look of the kit; a `ref` reaches the field itself. */
export function Input({
  size = 'default',
  type = 'text',
  addonBefore,
  addonAfter,
  prefix,
  suffix,
  onPressEnter,
  visible,
  ...field
}: InputProps) {
  return (
    <input {...field} type={type} className={classNames(prefixInput, `${prefixInput}__${size}`)} />
  );
}

type TextAreaProps = TextareaHTMLAttributes<HTMLTextAreaElement> & {
  ref?: Ref<HTMLTextAreaElement>;
};

Input.TextArea = (props: TextAreaProps) => (
  <textarea {...props} className={classNames(prefixInput, props.className)} />
);
