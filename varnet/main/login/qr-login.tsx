/*
 * Shows a code for login by phone and follows the login through the states of the STATUS table. A
 * state gives the heading and, where it has one, the cover over the code; a `refresh` cover is a
 * button that leads to the next state and asks for a new code. Two sources move the state: the
 * answer to getQRCode, and the pushes of io.login.ToGetQRcode, which are heard for as long as the
 * view is mounted.
 */
import { Loading } from 'component-kit';
import { observer } from 'mobx-react';
import { useEffect, useRef, useState } from 'react';
import { codeOf, isResSuccess } from '../../shared/answers/answer';
import { useLatest } from '../../shared/answers/latest';
import clientIdentity, { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { local } from '../../shared/page/storage';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { type ToastCloser, toast } from '../../shared/widgets/toast';
import { io } from '../io';
import { store } from '../store';
import type { LoginAnswer } from '../store/login-info/answer';
import { AutoLoginBox } from './views';

const TOAST_SECONDS = 3;
const TOAST_PAUSE = 4000;

type Cover = 'loading' | 'refresh' | 'refreshing';

interface Status {
  /** Under "loginScan.status". */
  text: string;
  /** What lies over the code. */
  cover?: Cover;
  /** The state that a click on the cover leads to. */
  next?: StatusKey;
}

/**
 * `next` is a plain string here, because StatusKey is derived from this table and can't be used
 * inside it. A click goes, for example, from QR_OUT_PERIOD to QR_REFRSHING_OP, which keeps the
 * text but has no button, until the answer brings QR_IN_PERIOD or a failure.
 */
const STATUS = {
  NOTHING_YET: { text: 'appScanQR', cover: 'loading' },
  QR_IN_PERIOD: { text: 'appScanQR' },
  OFFLINE: { text: 'netErr', cover: 'refresh', next: 'QR_REFRSHING_OFF' },
  QR_REFRSHING_OFF: { text: 'netErr', cover: 'refreshing' },
  SERVER_ERR: { text: 'connetFailed', cover: 'refresh', next: 'QR_REFRSHING_AUTH' },
  QR_OUT_PERIOD: { text: 'qrExpired', cover: 'refresh', next: 'QR_REFRSHING_OP' },
  QR_REFRSHING_OP: { text: 'qrExpired', cover: 'refreshing' },
  AUTH_GOT: { text: 'scanSuccess', cover: 'loading' },
  AUTH_ERROR: { text: 'authError', cover: 'refresh', next: 'QR_REFRSHING_AUTH' },
  QR_REFRSHING_AUTH: { text: 'authError', cover: 'refreshing' },
} satisfies Record<string, { text: string; cover?: Cover; next?: string }>;

type StatusKey = keyof typeof STATUS;

const LOGGED_ON = 20_070;
const NO_NETWORK = -8;

/** What the codes of the waiting server lead to; any other is a refusal. */
const PUSHED: Record<number, StatusKey> = {
  0: 'AUTH_GOT',
  20071: 'QR_OUT_PERIOD',
  [NO_NETWORK]: 'OFFLINE',
  [-3]: 'OFFLINE',
};

const textOf = (key: StatusKey): string => getText(`loginScan.status.${STATUS[key].text}`);

/** Tells of a failure once, however often it comes, and only as long as the code is shown. */
function useFailureToast() {
  const isPaused = useRef(false);
  const close = useRef<ToastCloser>(undefined);
  // Reads the ref only at unmount, so it closes the last toast that was shown.
  useEffect(() => () => close.current?.(), []);
  return (key: StatusKey) => {
    // The pause is shared by all failures: an OFFLINE toast also holds back one for QR_OUT_PERIOD
    // two seconds later. A ref takes effect at once, where state would wait for a render.
    if (isPaused.current) return;
    isPaused.current = true;
    setTimeout(() => {
      isPaused.current = false;
    }, TOAST_PAUSE);
    close.current = toast.error({ content: textOf(key), duration: TOAST_SECONDS });
  };
}

/**
 * The push handler is registered once and keeps the values of the first render. That is why
 * `isAuto` comes as a ref: a plain boolean would stay at what it was when the view opened.
 */
function useQrCode(setSubmiting: (isBusy: boolean) => void, isAuto: { current: boolean }) {
  const [status, setStatus] = useState<StatusKey>('NOTHING_YET');
  const [code, setCode] = useState('');
  const showFailure = useFailureToast();
  const latest = useLatest();

  const enter = (key: StatusKey, picture = '') => {
    // Only AUTH_GOT makes the caller busy; any other state entered here frees it again. Without a
    // `picture` the code is taken away too.
    setSubmiting(key === 'AUTH_GOT');
    setStatus(key);
    setCode(picture);
  };

  const fetchCode = () => {
    setCode('');
    const ip = store.action.loginInfo.getStorage().serverIp ?? '';
    const asked = store.action.loginInfo.getQRCode({ ...clientIdentity, ip });
    void latest.use(asked, (answer: Record<string, unknown>) => {
      if (isResSuccess(answer)) {
        enter('QR_IN_PERIOD', String(answer.date64 ?? ''));
        return;
      }
      const key = codeOf(answer) === NO_NETWORK ? 'OFFLINE' : 'SERVER_ERR';
      enter(key);
      showFailure(key);
    });
  };

  const onPush = (push: { err_code?: unknown; datas?: LoginAnswer }) => {
    const counts = latest.join();
    const pushed = codeOf(push);
    if (pushed === LOGGED_ON) store.action.loginInfo.loginQR(push.datas ?? {}, isAuto.current);
    // LOGGED_ON is handed on before this check. With a token in the store the state stays as it
    // is; without one, 20070 is not in PUSHED and ends as AUTH_ERROR.
    if (!counts() || store.state.loginInfo.loginInfo.get('token')) return;
    const key = PUSHED[pushed] ?? 'AUTH_ERROR';
    if (key === 'OFFLINE' || key === 'QR_OUT_PERIOD') showFailure(key);
    enter(key);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: one code for as long as the view is shown
  useEffect(() => {
    // Listening starts before the code is asked for, so that no push about it is missed.
    const key = io.login.ToGetQRcode.on(onPush);
    fetchCode();
    return () => {
      // Listening ends first, so that nothing stopQRCode may set off reaches this view. The last
      // call frees the caller if the view goes away in AUTH_GOT.
      io.login.ToGetQRcode.off(key);
      store.action.loginInfo.stopQRCode();
      setSubmiting(false);
    };
  }, []);

  const refresh = () => {
    const { next } = STATUS[status] as Status;
    if (!next) return;
    setStatus(next);
    fetchCode();
  };
  return { status, code, refresh };
}

/** Logs in by a code that the user scans with the phone. */
export const QrLogin = observer(function QrLogin({
  setSubmiting,
}: {
  setSubmiting: (isBusy: boolean) => void;
}) {
  // A stored choice wins, even when it is false. Without one, automatic login starts switched on
  // for the desktop or with `auto_login=1` in the address.
  const [isAuto, setAuto] = useState(
    () =>
      local.get<boolean>('qrcodeAutoLogin') ??
      (packConfig.isDesktop || location.href.includes('auto_login=1')),
  );
  // Follows `isAuto` for the push handler. useRef takes only the first value, so switchAuto has to
  // write both.
  const chosen = useRef(isAuto);
  const { status, code, refresh } = useQrCode(setSubmiting, chosen);
  const { cover } = STATUS[status] as Status;

  const switchAuto = () => {
    chosen.current = !isAuto;
    setAuto(!isAuto);
    local.set('qrcodeAutoLogin', !isAuto);
  };
  const label = getText('loginScan.refresh', '刷新二维码');
  return (
    <div className="login-view login-scan">
      <h1 aria-live="polite">{textOf(status)}</h1>
      <div className={`login-qr${code ? '' : ' is-empty'}`}>
        {code && <img src={code} alt={textOf('QR_IN_PERIOD')} />}
        {cover === 'refresh' && (
          <button
            type="button"
            className="login-qr-cover"
            title={label}
            aria-label={label}
            onClick={refresh}
          >
            <SvgIcon type="icon_refresh" />
          </button>
        )}
        {cover === 'loading' && (
          <span className="login-qr-cover">
            <Loading />
          </span>
        )}
        {cover === 'refreshing' && (
          <span className="login-qr-cover is-turning">
            <SvgIcon type="icon_refresh" />
          </span>
        )}
      </div>
      <AutoLoginBox checked={isAuto} onChange={switchAuto} />
    </div>
  );
});
