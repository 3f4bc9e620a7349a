import type { InputHTMLAttributes, ReactNode, Ref } from 'react';
import { getText } from '../../shared/lang';
import { SvgIcon } from '../../shared/svg-icon';

interface FieldProps extends InputHTMLAttributes<HTMLInputElement> {
  icon: string;
  ref?: Ref<HTMLInputElement>;
  /** What stands at the field's end. */
  children?: ReactNode;
}

export function Field({ icon, children, placeholder, ...input }: FieldProps) {
  return (
    <div className="field">
      <SvgIcon type={icon} />
      <input {...input} placeholder={placeholder} aria-label={placeholder} />
      {children}
    </div>
  );
}

interface PasswordFieldProps extends Omit<FieldProps, 'icon' | 'children' | 'type'> {
  isShown: boolean;
  onSwitch: () => void;
}

/** The eye shows and hides what was typed. */
export function PasswordField({ isShown, onSwitch, ...field }: PasswordFieldProps) {
  const title = isShown
    ? getText('loginPage.hidePassword', '隐藏密码')
    : getText('loginPage.showPassword', '显示密码');
  return (
    <Field {...field} icon="lock" type={isShown ? 'text' : 'password'}>
      <button type="button" className="tool" title={title} aria-label={title} onClick={onSwitch}>
        <SvgIcon type={isShown ? 'plugin_eye' : 'plugin_closeEye'} />
      </button>
    </Field>
  );
}
