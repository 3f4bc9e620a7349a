/*
 * Runs the dialog for a forgotten password through its steps: asking for the account, then either
 * telling that it has no mail address or telling where the mail went. One request function makes
 * both server calls and answers with the next step, and `send` turns that answer into state. The
 * step picks the buttons and the text, and reaching `sent` starts the countdown that holds back
 * another mail.
 */
import { Input, Modal } from 'component-kit';
import { isEnter } from 'component-kit/use-typed';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import clientIdentity from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { store } from '../store';

const COUNTDOWN = 60;

type Step = 'account' | 'noAddress' | 'sent';

const text = (name: string): string => getText(`loginPage.forgetPwd.${name}`);

interface Props {
  account: string;
  /** The server that the requests go to. */
  host: string;
  close: () => void;
}

/**
 * Each run of the effect sets one timeout, and the new number triggers the next run: 60, 59 and so
 * on down to 0, where it stops. Outside the counting step the number stands still.
 */
function useDeadline(isCounting: boolean) {
  const [deadline, setDeadline] = useState(COUNTDOWN);
  useEffect(() => {
    if (!isCounting || deadline === 0) return;
    const timer = setTimeout(() => setDeadline(deadline - 1), 1000);
    return () => clearTimeout(timer);
  }, [isCounting, deadline]);
  return { deadline, restart: () => setDeadline(COUNTDOWN) };
}

/** Has a mail sent to the address that belongs to an account. */
export const ForgetPasswordDialog = observer(function ForgetPasswordDialog({
  account: first,
  host,
  close,
}: Props) {
  // The name from the login form is just the starting value; edits here don't go back to the form.
  const [account, setAccount] = useState(first);
  const [step, setStep] = useState<Step>('account');
  const [loading, setLoading] = useState(false);
  const [address, setAddress] = useState('');
  const [hasFailed, setFailed] = useState(false);
  const { deadline, restart } = useDeadline(step === 'sent');
  const latest = useLatest();

  // Undefined stands for a failure of either call. A missing address is a regular answer with a
  // step of its own, and no mail is requested then.
  const request = async (): Promise<{ step: Step; email?: string } | undefined> => {
    const { client_ver, dev_type } = clientIdentity;
    const fields = { account, client_ver, dev_type, host };
    const user = await store.action.loginInfo.getUserInfo(fields);
    if (!isResSuccess(user)) return undefined;
    const { encrypt_email } = (user.datas ?? {}) as { encrypt_email?: string };
    if (!encrypt_email) return { step: 'noAddress' };
    const mail = await store.action.loginInfo.forgetPwd(fields);
    return isResSuccess(mail) ? { step: 'sent', email: encrypt_email } : undefined;
  };

  const send = () => {
    // The Enter key gets here without passing the button, so a disabled button alone would not
    // prevent a second request.
    if (loading) return;
    setLoading(true);
    setFailed(false);
    void latest.use(request(), (next) => {
      setLoading(false);
      if (!next) {
        setFailed(true);
        return;
      }
      // After a resend the step is `sent` already and the count is at 0, so the change of step
      // would not start it again.
      restart();
      setAddress(next.email ?? '');
      setStep(next.step);
    });
  };

  // Returns true after closing, and false when a request begins and the dialog has to stay for its
  // answer.
  const onClickKey = (key: string) => {
    if (key !== '0' || step === 'noAddress') {
      close();
      return true;
    }
    send();
    return false;
  };

  // At 60 the button's label ends in the seconds left; at 0 the addition disappears and the button
  // is enabled.
  const wait = deadline > 0 ? getText('loginPage.forgetPwd.wait', '（$0s）', [deadline]) : '';
  const buttons = {
    account: [
      { text: getText('button.no'), key: '1' },
      {
        text: getText('button.next'),
        key: '0',
        type: 'primary',
        loading,
        disabled: !account.trim(),
      },
    ],
    noAddress: [{ text: getText('button.know'), type: 'primary' }],
    sent: [{ text: `${text('resend')}${wait}`, type: 'primary', loading, disabled: deadline > 0 }],
  };
  return (
    <Modal
      visible
      className={`login-forget${step === 'account' ? '' : ' single-btns'}`}
      title={text('normal')}
      btn={buttons[step]}
      onClickKey={onClickKey}
    >
      {step === 'account' && (
        <label>
          {text('input')}:
          <Input
            value={account}
            onChange={(event) => setAccount(event.target.value)}
            onKeyDown={(event) => isEnter(event) && account.trim() && send()}
          />
        </label>
      )}
      {hasFailed && (
        <p className="login-error" role="alert">
          {text('hint')}
        </p>
      )}
      {step === 'noAddress' && <p>{text('hint')}</p>}
      {step === 'sent' && (
        <p>
          {text('already1')}
          <b>{address}</b>
          {text('already2')}
        </p>
      )}
    </Modal>
  );
});
