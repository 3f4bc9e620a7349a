import { Input, Loading, Modal } from 'component-kit';
import { observer } from 'mobx-react';
import { useEffect, useRef, useState } from 'react';
import { isResSuccess } from '../../shared/answer';
import clientIdentity from '../../shared/app-config';
import { getText, replace } from '../../shared/lang';
import { requestTip } from '../../shared/request-tip';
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
  const [account, setAccount] = useState(first);
  const [step, setStep] = useState<Step>('account');
  const [loading, setLoading] = useState(false);
  const [address, setAddress] = useState('');
  const { deadline, restart } = useDeadline(step === 'sent');
  const isGone = useRef(false);

  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  const request = async (): Promise<Step | undefined> => {
    const { client_ver, dev_type } = clientIdentity;
    const fields = { account, client_ver, dev_type, host };
    const user = await store.action.loginInfo.getUserInfo(fields);
    if (!isResSuccess(user)) return undefined;
    const { encrypt_email } = (user.datas ?? {}) as { encrypt_email?: string };
    if (!encrypt_email) return 'noAddress';
    if (!isGone.current) setAddress(encrypt_email);
    const mail = await store.action.loginInfo.forgetPwd(fields);
    return isResSuccess(mail) ? 'sent' : undefined;
  };

  const send = async () => {
    if (loading) return;
    setLoading(true);
    const next = await request();
    if (isGone.current) return;
    setLoading(false);
    if (!next) {
      requestTip.show({ errMsg: text('hint'), errStatus: 'error' });
      return;
    }
    restart();
    setStep(next);
  };

  const onClickKey = (key: string) => {
    if (key !== '0' || step === 'noAddress') {
      close();
      return true;
    }
    void send();
    return false;
  };

  const wait =
    deadline > 0 ? replace(getText('loginPage.forgetPwd.wait', '（$0s）'), deadline) : '';
  const buttons = {
    account: [
      { text: getText('button.next'), type: 'primary', disabled: !account.trim() },
      { text: getText('button.no') },
    ],
    noAddress: [{ text: getText('button.know'), type: 'primary' }],
    sent: [{ text: `${text('resend')}${wait}`, type: 'primary', disabled: deadline > 0 }],
  };
  return (
    <Modal
      visible
      className={`login-forget${step === 'account' ? '' : ' single-btns'}`}
      title={text('normal')}
      btn={buttons[step]}
      onClickKey={onClickKey}
    >
      <Loading visible={loading}>
        {step === 'account' && (
          <label>
            {text('input')}:
            <Input
              value={account}
              onChange={(event) => setAccount(event.target.value)}
              onKeyDown={(event) => event.key === 'Enter' && account.trim() && void send()}
            />
          </label>
        )}
        {step === 'noAddress' && <p>{text('hint')}</p>}
        {step === 'sent' && (
          <p>
            {text('already1')}
            <b>{address}</b>
            {text('already2')}
          </p>
        )}
      </Loading>
    </Modal>
  );
});
