/*
 * Draws the steps of a login: by password, by SMS code, the extra SMS check, and the choice among
 * several accounts. What is typed, the errors and the busy state live in `flow`; the views are
 * observers that read it and write back through its methods, so they keep almost no state of their
 * own. In the forms, Enter and the visible button run the same submit function. Inputs register by
 * name through `field`, under the names that `flow.errors` uses as well.
 */
import { Button, Dropdown, Loading, Menu } from 'component-kit';
import { keepFocus } from 'component-kit/kept-focus';
import { observer } from 'mobx-react';
import { type FormEvent, type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { getText } from '../../shared/lang';
import { AppCheckbox } from '../../shared/widgets/app-checkbox';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import { Field, PasswordField } from './field';
import type { Account, FieldName, LoginFlow } from './flow';

/**
 * Called with a name while rendering, it gives a ref callback, which React calls with the input
 * when it appears and with null when it goes.
 */
type SetField = (name: FieldName) => (element: HTMLInputElement | null) => void;

interface ViewProps {
  flow: LoginFlow;
  /** Makes a field known by name, so that the flow can put the focus on it. */
  field: SetField;
}

/**
 * The name is only the fallback for a missing translation, which is looked up by the code without
 * its plus: '+86' leads to `loginPage.countries.86`. The codes have to differ, because they are
 * also the keys of the menu items.
 */
const COUNTRIES = [
  ['中国大陆', '+86'],
  ['中国香港特别行政区', '+852'],
  ['中国台湾', '+886'],
  ['韩国', '+82'],
  ['美国', '+1'],
  ['新加坡', '+65'],
  ['印度尼西亚', '+62'],
  ['捷克', '+420'],
  ['乌克兰', '+380'],
  ['俄罗斯', '+7'],
] as const;

function Form(props: { title: ReactNode; onSubmit: () => unknown; children: ReactNode }) {
  const submit = (event: FormEvent) => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    void props.onSubmit();
  };
  return (
    <form ref={keepFocus} className="login-view" onSubmit={submit}>
      <h1>{props.title}</h1>
      {props.children}
      {/* The kit's buttons submit nothing, and without one that does, Enter would do nothing. */}
      <button type="submit" hidden />
    </form>
  );
}

/**
 * Shows the error of the whole attempt, `errors.try`, above the button; errors of single fields
 * appear at those fields. `onSubmit` has to be the function that the surrounding Form gets, or a
 * click and Enter would do different things.
 */
const Submit = observer(function Submit({
  flow,
  onSubmit,
}: {
  flow: LoginFlow;
  onSubmit: () => unknown;
}) {
  return (
    <>
      {flow.errors.try && (
        <p className="login-error" role="alert">
          {flow.errors.try}
        </p>
      )}
      <Button type="primary" size="large" loading={flow.submiting} onClick={() => void onSubmit()}>
        {getText(flow.submiting ? 'loginPage.button.loading' : 'loginPage.button.default')}
      </Button>
    </>
  );
});

/**
 * Keeps no state and passes no new value to `onChange`, so the caller has to flip its own flag.
 * The views here keep it in the flow, the one with the QR code in its own state.
 */
export function AutoLoginBox({ checked, onChange }: { checked: boolean; onChange: () => void }) {
  return (
    <AppCheckbox checked={checked} onChange={onChange}>
      {getText('loginPage.autoLogin')}
    </AppCheckbox>
  );
}

/** The last row of a form: automatic login, and the way to the other form. */
const Row = observer(function Row({ flow, isSms }: { flow: LoginFlow; isSms: boolean }) {
  const other = () => {
    // The other form has to be there before it can take the focus.
    flushSync(() => flow.setIsSmsMod(!isSms));
    flow.initLoginUI();
  };
  // The two ways to log in have separate flags for automatic login, so ticking the box in one form
  // leaves the other as it was. The link names the form it leads to, not the one that is shown.
  return (
    <div className="login-row">
      <AutoLoginBox
        checked={isSms ? flow.isSmsAuto : flow.isAuto}
        onChange={() =>
          isSms ? flow.setIsSmsAuto(!flow.isSmsAuto) : flow.set({ isAuto: !flow.isAuto })
        }
      />
      <button type="button" className="panel-link-default" onClick={other}>
        {isSms
          ? getText('loginPage.byPassword', '使用账号密码登录')
          : getText('loginPage.bySms', '使用短信登录')}
      </button>
    </div>
  );
});

/**
 * The password is read from `typedPassword` but written through `setPassword`, while the account
 * goes straight through `flow.set`.
 */
export const PasswordView = observer(function PasswordView({ flow, field }: ViewProps) {
  // Kept here and not in the flow, so the password is hidden again each time the view is mounted.
  const [isShown, setShown] = useState(false);
  const submit = () => flow.onUnameLogin();
  return (
    <Form title={getText('loginPage.passwordTitle', '账号密码登录')} onSubmit={submit}>
      <Field
        icon="account"
        name="username"
        autoComplete="username"
        ref={field('account')}
        error={flow.errors.account}
        value={flow.uname}
        placeholder={getText('loginPage.account', '请输入账户名或邮箱地址')}
        onChange={(event) => flow.set({ uname: event.target.value })}
      />
      <PasswordField
        name="password"
        autoComplete="current-password"
        ref={field('password')}
        error={flow.errors.password}
        value={flow.typedPassword}
        placeholder={getText('loginPage.password', '请输入密码')}
        isShown={isShown}
        onSwitch={() => setShown(!isShown)}
        onChange={(event) => flow.setPassword(event.target.value)}
      />
      <Submit flow={flow} onSubmit={submit} />
      <Row flow={flow} isSms={false} />
      <button
        type="button"
        className="panel-link-default login-forgot"
        onClick={() => flow.set({ settingPwd: true })}
      >
        {getText('loginPage.forgetPwd.normal')}
      </button>
    </Form>
  );
});

/**
 * Choosing a country writes its code to `flow.itCode`, which is the text of the button and also
 * marks the item in the menu, since the items have the codes as keys. The spoken label joins title
 * and code, because an aria-label replaces the visible text for screen readers.
 */
const CountryCode = observer(function CountryCode({ flow }: { flow: LoginFlow }) {
  const title = getText('loginPage.countryCode', '国家和地区代码');
  return (
    <Dropdown
      trigger="click"
      placement="bottomLeft"
      overlay={
        <Menu className="login-countries" selectedKeys={[flow.itCode]}>
          {COUNTRIES.map(([name, code]) => (
            <Menu.Item key={code} onClick={() => flow.set({ itCode: code })}>
              <b>{code}</b>
              {getText(`loginPage.countries.${code.slice(1)}`, name)}
            </Menu.Item>
          ))}
        </Menu>
      }
    >
      <button
        type="button"
        className="login-country"
        title={title}
        aria-label={`${title} ${flow.itCode}`}
        aria-haspopup="menu"
      >
        {flow.itCode}
        <SvgIcon type="xiala" />
      </button>
    </Dropdown>
  );
});

interface CodeFieldProps extends ViewProps {
  /**
   * Used three times: as the name for the focus, as the key in `flow.errors`, and as the property
   * of the flow that holds the value. A further name would have to exist in all three.
   */
  name: 'smsCode' | 'verifyCode';
  autoFocus?: boolean;
  /** What the user can do while he has no code, such as having one sent. */
  children: ReactNode;
}

/** The code that came by SMS. */
const CodeField = observer(function CodeField(props: CodeFieldProps) {
  const { flow, field, name, autoFocus, children } = props;
  // The value is trimmed with each change, so a pasted ' 123456 ' is stored as '123456'.
  // `inputMode` only suggests a keyboard and keeps no letters out.
  return (
    <Field
      icon="lock"
      inputMode="numeric"
      autoComplete="one-time-code"
      autoFocus={autoFocus}
      ref={field(name)}
      error={flow.errors[name]}
      value={flow[name]}
      placeholder={getText('loginPage.smsCode', '请输入验证码')}
      onChange={(event) => flow.set({ [name]: event.target.value.trim() })}
    >
      {children}
    </Field>
  );
});

export const SmsView = observer(function SmsView({ flow, field }: ViewProps) {
  const submit = () => flow.onSmsCodeLogin();
  // Holds back only the request for another code, not the login itself. At a countdown of 30 the
  // button is disabled and ends in ' (30s)'; at 0 it can be pressed again and shows no number.
  const isWaiting = flow.smsCountDown > 0;
  return (
    <Form title={getText('loginPage.smsTitle', '短信验证码登录')} onSubmit={submit}>
      <div className="login-phone">
        <CountryCode flow={flow} />
        <Field
          icon="account"
          type="tel"
          ref={field('phone')}
          error={flow.errors.phone}
          value={flow.phone}
          placeholder={getText('loginPage.phone', '请输入手机号码')}
          onChange={(event) => flow.setPhone(event.target.value)}
        />
      </div>
      <CodeField flow={flow} field={field} name="smsCode">
        <button
          type="button"
          className="panel-link-default"
          disabled={isWaiting}
          onClick={() => void flow.getLoginCaptcha()}
        >
          {getText('loginPage.getCaptcha', '获取验证码')}
          {isWaiting && ` (${flow.smsCountDown}s)`}
        </button>
      </CodeField>
      <Submit flow={flow} onSubmit={submit} />
      <Row flow={flow} isSms />
    </Form>
  );
});

/**
 * Asks for the code of an extra check, with the phone number from `smsCheckInfo` in the title, or
 * '-' when there is none. Going back clears that information and the errors together, so that no
 * message of this step is left over. The row below is that of the password form and shares its
 * flag for automatic login.
 */
export const SmsCheckView = observer(function SmsCheckView({ flow, field }: ViewProps) {
  const submit = () => flow.onSmsCheckLogin();
  const title = getText(
    'loginPage.smsCheck',
    '我们已向您{text}的号码发送了短信验证码，请输入短信验证码登录',
    { text: flow.smsCheckInfo?.phone || '-' },
  );
  return (
    <Form title={title} onSubmit={submit}>
      <CodeField flow={flow} field={field} name="verifyCode" autoFocus>
        <button
          type="button"
          className="panel-link-default"
          onClick={() => flow.set({ smsCheckInfo: null, errors: {} })}
        >
          {getText('loginPage.backToPassword', '返回账密登录')}
        </button>
      </CodeField>
      <Submit flow={flow} onSubmit={submit} />
      <Row flow={flow} isSms={false} />
    </Form>
  );
});

/**
 * A no-break space, because an ordinary one would collapse and leave the line without height.
 */
const BLANK = '\u00a0';

export const AccountList = observer(function AccountList({ flow }: { flow: LoginFlow }) {
  // While a login runs, all rows are disabled, and only the chosen one shows the spinner. It is
  // found by identity, so `flow.chosen` has to be the object from the list and not an equal copy.
  // The index is the key only for accounts without an `auth_key`.
  const row = (account: Account, index: number) => (
    <li key={account.auth_key ?? index}>
      <button
        type="button"
        title={`${account.name ?? ''}\n${account.corp_name ?? ''}`}
        disabled={flow.submiting}
        onClick={() => void flow.chooseAccount(account)}
      >
        <UserAvatar url={account.avatar_url} name={account.name} />
        <span>
          <b className="one-line">{account.name || BLANK}</b>
          <small className="one-line">{account.corp_name || BLANK}</small>
        </span>
        {flow.submiting && account === flow.chosen ? (
          <Loading size="small" />
        ) : (
          <SvgIcon type="iconjiantou" />
        )}
      </button>
    </li>
  );
  // There are no inputs here to show errors at, so all errors of the flow are listed above the
  // accounts, whatever field they belong to. With `accounts` at null the list is simply empty.
  return (
    <div className="login-view login-accounts">
      <button
        type="button"
        className="panel-link-default"
        onClick={() => flow.set({ accounts: null, errors: {} })}
      >
        <SvgIcon type="icon-plugin_return" />
        {getText('loginPage.back', '返回')}
      </button>
      <h1>{getText('loginPage.chooseAccount', '请选择您要登录的账号')}</h1>
      {Object.values(flow.errors).map((error) => (
        <p key={error} className="login-error" role="alert">
          {error}
        </p>
      ))}
      <ul>{flow.accounts?.map(row)}</ul>
    </div>
  );
});
