/*
 * Serves two jobs with one form: setting a first password on the login page, and changing the
 * current one in a dialog. Whether `closeModal` is given decides which, and with it the fields,
 * the labels, the order of the buttons and the request that is sent. Submitting checks for empty
 * fields, then the policy for the server's security level, then the repetition, and stops at the
 * first failure with the focus on the field concerned.
 */
import { Button } from 'component-kit';
import { keepFocus } from 'component-kit/kept-focus';
import { observer } from 'mobx-react';
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { PasswordField } from './field';
import { PasswordPolicy } from './password-policy';

const FIRST_RESET = '3';

const text = (name: string): string => getText(`loginResetPassword.${name}`);

interface Props {
  uname?: string;
  /** The current password, where the caller knows it. */
  password?: string;
  /**
   * Called with true just before the request and with false after its answer.
   */
  setSubmiting?: (isBusy: boolean) => void;
  /** Given by the dialog of the preferences; it makes the form one for changing the password. */
  closeModal?: () => void;
}

/**
 * Counts as '1' until the server has answered, and stays there if the request is refused. It is
 * kept as a string, because it is compared with '0' and completes the name of the hint, such as
 * `alert1`.
 */
function useSecurityLevel(): string {
  const [level, setLevel] = useState('1');
  const latest = useLatest();
  useEffect(() => {
    void latest.use(store.action.loginInfo.getPwConfig(), (answer) => {
      if (isResSuccess(answer)) setLevel(String(answer.pwd_security_level));
    });
  }, [latest]);
  return level;
}

/** A field for a password, and what is wrong with it. */
function useSecret(missing: string, first = '') {
  const [value, setValue] = useState(first);
  const [error, setError] = useState<string>();
  const [isShown, setShown] = useState(false);
  const ref = useRef<HTMLInputElement>(null);
  return {
    value,
    /** Shows an error if the field is empty, and removes the one of the last try. */
    check: () => setError(value ? undefined : missing),
    focus: () => ref.current?.focus(),
    refuse: setError,
    props: {
      ref,
      value,
      error,
      isShown,
      onSwitch: () => setShown(!isShown),
      onChange: (event: { target: { value: string } }) => setValue(event.target.value),
    },
  };
}

/** Puts a lasting label above a field, whose placeholder disappears with the first letter. */
function Labelled({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="login-labelled">
      <span className="hint">{label}</span>
      {children}
    </div>
  );
}

const closeTip = (): void => {
  requestTip.getRequest()?.();
};

/**
 * Functions, so that the texts are looked up while rendering and not when the module loads. The
 * same texts serve as the errors for empty fields.
 */
const PLACEHOLDERS = {
  current: () => getText('changePassword.current', '请输入当前密码'),
  next: () => getText('changePassword.new', '请输入新密码'),
  again: () => getText('changePassword.again', '请再次输入新密码'),
};

/** Sets the first password of an account, or changes that of the user. */
export const ResetPasswordForm = observer(function ResetPasswordForm({
  uname,
  password = '',
  setSubmiting,
  closeModal,
}: Props) {
  const level = useSecurityLevel();
  const current = useSecret(PLACEHOLDERS.current(), password);
  const next = useSecret(PLACEHOLDERS.next());
  const again = useSecret(PLACEHOLDERS.again());
  const [isBusy, setBusy] = useState(false);
  const isChange = closeModal !== undefined;
  // In the order on the screen, so that the focus goes to the topmost empty field.
  const fields = isChange ? [current, next, again] : [next, again];

  useEffect(() => {
    document.body.addEventListener('click', closeTip);
    // Removing works only with the very function that was added, which is why closeTip stands
    // outside the component.
    return () => document.body.removeEventListener('click', closeTip);
  }, []);

  // An empty `uname` also falls back to the account in the store.
  const account = uname || String(store.state.loginInfo.loginInfo.get('account') ?? '');

  const submit = async (event?: FormEvent) => {
    event?.preventDefault();
    if (isBusy) return;
    closeTip();
    // Checks all fields before stopping, so that each empty one shows its error and errors of the
    // last try disappear from the filled ones.
    for (const field of fields) field.check();
    const empty = fields.find(({ value }) => !value);
    if (empty) return empty.focus();
    // An empty account has to be left out, since every string includes ''. At level 1 with the
    // account `demo`, `Xdemo2024` has nine characters of three kinds and would pass the policy,
    // but is refused here. The comparison is case-sensitive, and level 0 goes without it.
    const holdsAccount = level !== '0' && account && next.value.includes(account);
    if (holdsAccount || !PasswordPolicy.checkPasswordtype(next.value, level)) {
      next.refuse(text('error.passwordError'));
      return next.focus();
    }
    if (again.value !== next.value) {
      again.refuse(text('error.confirmError'));
      return again.focus();
    }

    // Set only after the checks, so that a refused entry leaves the form usable.
    setBusy(true);
    setSubmiting?.(true);
    // A change sends the current password from its field; a first reset sends the one that the
    // caller passed in.
    const answer = isChange
      ? await store.action.mainInfo.revisePwd({ password: current.value, newPwd: next.value })
      : await store.action.loginInfo.resetPwd({
          type: FIRST_RESET,
          uname: account,
          password,
          newPwd: next.value,
        });
    // `isBusy` stays set on success, so the form can't be sent again while it is still on the
    // screen.
    if (isResSuccess(answer)) {
      // With the old password, the next automatic login would fail.
      const { getPassword, setPassword } = store.action.loginInfo;
      if (getPassword()) void setPassword(next.value);
      // A first login has gone on by now, or the login page is back.
      setSubmiting?.(false);
      closeModal?.();
      return;
    }
    setBusy(false);
    setSubmiting?.(false);
  };

  // In the dialog this only closes it; on the login page it ends the login that led here.
  const back = () => {
    if (closeModal) {
      closeModal();
      return;
    }
    store.action.loginInfo.update({ init: false });
    void store.action.loginInfo.logout();
  };

  const submitButton = (
    <Button key="submit" type="primary" loading={isBusy} onClick={() => void submit()}>
      {text(isBusy ? 'button.loading' : 'button.default')}
    </Button>
  );
  // Both buttons need a key, because they are rendered from an array whose order depends on the
  // job.
  const backButton = (
    <Button key="back" disabled={isBusy} onClick={back}>
      {text('button.back')}
    </Button>
  );
  // Built apart, because it stands under a label in the dialog and without one on the login page.
  const repeated = (
    <PasswordField
      {...again.props}
      autoComplete="new-password"
      placeholder={PLACEHOLDERS.again()}
    />
  );
  return (
    <form
      ref={keepFocus}
      className={`login-view reset-password${isBusy ? ' submiting' : ''}`}
      onSubmit={(event) => void submit(event)}
    >
      {!isChange && <h1>{text('reset')}</h1>}
      {!isChange && <p className="hint">{text('text1')}</p>}
      {isChange && (
        <Labelled label={getText('changePassword.currentLabel', '当前密码')}>
          <PasswordField
            {...current.props}
            autoComplete="current-password"
            placeholder={PLACEHOLDERS.current()}
          />
        </Labelled>
      )}
      <Labelled label={text('newPasswordPlaceholder')}>
        <PasswordField
          {...next.props}
          autoFocus={!isChange}
          autoComplete="new-password"
          placeholder={PLACEHOLDERS.next()}
        />
      </Labelled>
      {isChange ? <Labelled label={text('confirmPlaceholder')}>{repeated}</Labelled> : repeated}
      <p className="hint">{text(`alert${level}`)}</p>
      <div className="reset-buttons">
        {isChange ? [backButton, submitButton] : [submitButton, backButton]}
      </div>
      <button type="submit" hidden />
    </form>
  );
});
