/*
 * Draws the login form's inputs with an icon, an optional error below and room for something at
 * the end. PasswordField builds on Field and fills that room with a button. Value and visibility
 * belong to the caller; what isn't used here goes on to the input.
 */
import { type InputHTMLAttributes, type ReactNode, type Ref, useId } from 'react';
import { getText } from '../../shared/lang';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { ToolButton } from '../../shared/widgets/tool-button';

interface FieldProps extends InputHTMLAttributes<HTMLInputElement> {
  icon: string;
  ref?: Ref<HTMLInputElement>;
  /** What is wrong with its value. */
  error?: string;
  /** What stands at the field's end. */
  children?: ReactNode;
}

export function Field({ icon, error, children, placeholder, ...input }: FieldProps) {
  // The id ties the input to its error text and differs for each field on the page.
  const errorId = useId();
  return (
    <div className="login-field">
      <div className={`field${error ? ' has-error' : ''}`}>
        <SvgIcon type={icon} />
        <input
          {...input}
          placeholder={placeholder}
          aria-label={placeholder}
          aria-invalid={Boolean(error)}
          aria-describedby={error && errorId}
        />
        {children}
      </div>
      {error && (
        <p id={errorId} className="login-error" role="alert">
          {error}
        </p>
      )}
    </div>
  );
}

/**
 * Leaves out the three properties that PasswordField sets itself.
 */
interface PasswordFieldProps extends Omit<FieldProps, 'icon' | 'children' | 'type'> {
  isShown: boolean;
  onSwitch: () => void;
}

/** The eye shows and hides what was typed. */
export function PasswordField({ isShown, onSwitch, ...field }: PasswordFieldProps) {
  const title = isShown
    ? getText('loginPage.hidePassword', '隐藏密码')
    : getText('loginPage.showPassword', '显示密码');
  // Only the type changes, so React keeps the same input and what was typed stays in it.
  return (
    <Field {...field} icon="lock" type={isShown ? 'text' : 'password'}>
      <ToolButton
        icon={isShown ? 'plugin_eye' : 'plugin_closeEye'}
        title={title}
        onClick={onSwitch}
      />
    </Field>
  );
}
