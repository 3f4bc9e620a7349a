/*
 * Puts the login page together around a single LoginFlow, which holds the state that the views,
 * the footer and the dialogs read and change. The flow decides which view is shown, and in return
 * gets a function from the page to move the focus. The layout effect starts the flow, which may
 * log in by itself; the later effect prepares the page around it and begins loading the messages'
 * module. Both undo their work when the page goes away.
 */
import { when } from 'mobx';
import { observer } from 'mobx-react';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import settings from '../../../settings.json';
import { messageKey, packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { requestTip } from '../../shared/widgets/request-tip';
import { ToolButton } from '../../shared/widgets/tool-button';
import { inDesktop } from '../desktop';
import { store } from '../store';
import { type FieldName, LoginFlow } from './flow';
import { ForgetPasswordDialog } from './forget-password';
import { getReady } from './get-ready';
import { KickNotice } from './kick-notice';
import { QrLogin } from './qr-login';
import { ResetPasswordForm } from './reset-password';
import { ServerDialog } from './server-dialog';
import { AccountList, PasswordView, SmsCheckView, SmsView } from './views';
import './login-page.css';

/**
 * Takes away the tip that is showing, if there is one. It listens on the body, so a click anywhere
 * in the page will do.
 */
const closeTip = (): void => {
  requestTip.getRequest()?.();
};

/** Lets the flow put the focus on the fields of whichever view is shown. */
function useFields(flow: LoginFlow) {
  // Holds the input for each field name. React hands over null when an input goes away, so
  // focusing a field that isn't shown does nothing.
  const elements = useRef(new Map<FieldName, HTMLInputElement | null>());
  // Set while rendering, and so in place before the layout effect calls start, which already moves
  // the focus.
  flow.focus = (...names) => {
    for (const name of names) elements.current.get(name)?.focus();
  };
  // `field('phone')` makes the ref callback for that one input.
  return useCallback(
    (name: FieldName) => (element: HTMLInputElement | null) => {
      elements.current.set(name, element);
    },
    [],
  );
}

/** The account has no password of its own yet. */
const isFirstLogin = (): boolean => Boolean(store.state.loginInfo.loginInfo.get('init'));

const CurrentView = observer(function CurrentView({ flow }: { flow: LoginFlow }) {
  const field = useFields(flow);
  // The order matters: a first login goes ahead of whatever mode the flow is in, and the QR mode
  // ahead of text messages. The code for a new device is asked for just in the password mode.
  if (isFirstLogin()) {
    return (
      <ResetPasswordForm uname={flow.uname} password={flow.upwd} setSubmiting={flow.setSubmiting} />
    );
  }
  // With the address as the key, a change of server mounts the QR view anew instead of keeping the
  // state it had for the old one.
  if (flow.isQrMod) return <QrLogin key={flow.serverIp} setSubmiting={flow.setSubmiting} />;
  if (flow.isSmsMod) return <SmsView flow={flow} field={field} />;
  if (flow.smsCheckInfo) return <SmsCheckView flow={flow} field={field} />;
  return <PasswordView flow={flow} field={field} />;
});

const ModeButton = observer(function ModeButton({ flow }: { flow: LoginFlow }) {
  // Title and icon stand for the mode that a click leads to, not for the present one.
  const title = flow.isQrMod
    ? getText('loginPage.toPassword', '切换到账号密码登录模式')
    : getText('loginPage.toQr', '切换到二维码登录模式');
  return (
    <ToolButton
      icon={flow.isQrMod ? 'icondiannaozaixian' : 'iconqrcode'}
      className="login-mode"
      title={title}
      disabled={isFirstLogin()}
      onClick={() => flow.switchLoginMod()}
    />
  );
});

const Footer = observer(function Footer({ flow }: { flow: LoginFlow }) {
  const [isUnfolded, setUnfolded] = useState(false);
  const label = getText('loginPage.setIp.normal');
  // This has to come after useState, since hooks must run in the same order in each render.
  if (!packConfig.login.showIp) return null;
  return (
    <footer className="login-foot">
      <ToolButton
        icon={isUnfolded ? 'iconzhankai' : 'iconshouqi'}
        title={label}
        aria-expanded={isUnfolded}
        onClick={() => setUnfolded(!isUnfolded)}
      />
      {isUnfolded && (
        <button type="button" onClick={() => flow.set({ settingIp: true })}>
          {label}
        </button>
      )}
    </footer>
  );
});

function Art() {
  return (
    <div className="login-art">
      <svg viewBox="0 0 320 500" aria-hidden>
        <path d="M168 102a124 124 0 1 1-62 231.400V4000H44V226A124 124 0 0 1 168 102Zm0 62a62 62 0 1 0 0 124 62 62 0 0 0 0-124Z" />
        <circle cx="256" cy="138" r="18" />
      </svg>
    </div>
  );
}

function Logo() {
  const { productSite } = settings;
  const title = getText('loginPage.website', '打开Pellin官网');
  const logo = (
    <>
      <svg viewBox="0 0 32 32" aria-hidden>
        <path d="M17 3a11 11 0 1 1-5.600 20.460V29H6V14A11 11 0 0 1 17 3Zm0 5.400a5.600 5.600 0 1 0 0 11.200 5.600 5.600 0 0 0 0-11.200Z" />
      </svg>
      Pellin
    </>
  );
  if (!productSite) return <div className="login-logo">{logo}</div>;
  return (
    <a className="login-logo" href={productSite} target="_blank" rel="noreferrer" title={title}>
      {logo}
    </a>
  );
}

/**
 * Loads the messages' module while the user fills in the form, since he sees it first. An automatic
 * login isn't slowed down by that.
 */
function readyMessages(flow: LoginFlow, signal: AbortSignal): void {
  // Without an entry for the messages, or without a script in it, there is nothing to load ahead.
  const { js } = store.state.mainInfo.mainNavs.find(({ key }) => key === messageKey) ?? {};
  if (!js) return;
  const begin = () => void getReady(js, { isSent: () => flow.submiting, signal });
  // An automatic login has set `submiting` by now, because start runs in the layout effect, before
  // this. Loading then begins when that try is over. If no try is running, it begins at once, and
  // a later `submiting` tells getReady that the form has been sent.
  when(() => !flow.submiting, begin, { signal });
}

/** All ways in, for whoever isn't logged in. */
export const LoginPage = observer(function LoginPage() {
  // The initialiser runs once, so each render works with the same flow and what was typed is kept.
  const [flow] = useState(() => new LoginFlow());

  // In a layout effect, so that the user can type as soon as he sees the form.
  useLayoutEffect(() => {
    flow.start();
    // Answers that are still on their way no longer count after this, and the countdown for the
    // text message ends.
    return () => flow.stop();
  }, [flow]);

  useEffect(() => {
    void inDesktop((host) => {
      void host.comeToFront();
      void host.backToLogin();
    });
    if (packConfig.main.webTitle) document.title = packConfig.main.webTitle;
    document.body.classList.add('need-login');
    document.body.addEventListener('click', closeTip);
    const leaving = new AbortController();
    readyMessages(flow, leaving.signal);
    return () => {
      // One signal ends both waits: the one for a running login to finish, and the one for a pause
      // in the typing.
      leaving.abort();
      document.body.classList.remove('need-login');
      document.body.removeEventListener('click', closeTip);
    };
  }, [flow]);

  return (
    <>
      <Art />
      <div className={`login-column${flow.submiting ? ' submiting' : ''}`}>
        <ModeButton flow={flow} />
        {flow.accounts?.length && !isFirstLogin() ? (
          <AccountList flow={flow} />
        ) : (
          <>
            <Logo />
            <CurrentView flow={flow} />
          </>
        )}
        <Footer flow={flow} />
      </div>
      {flow.settingIp && <ServerDialog flow={flow} />}
      {flow.settingPwd && (
        <ForgetPasswordDialog
          account={flow.uname}
          host={flow.serverIp}
          close={() => flow.set({ settingPwd: false })}
        />
      )}
      <KickNotice uname={flow.uname} />
    </>
  );
});
