import { action, makeAutoObservable, runInAction } from 'mobx';
import settings from '../../../settings.json';
import { isResSuccess } from '../../shared/answers/answer';
import { Latest } from '../../shared/answers/latest';
import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { local, session } from '../../shared/page/storage';
import { pageDatabase } from '../../shared/page-db';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { isRefusal, type LoginAnswer } from '../store/login-info/answer';

const COUNTDOWN = 60;
const MAY_LOG_IN = 'v2_get_token';
const ONLY_BY_SCAN = 'tarvel_ops_sso';
const TIMED_OUT = '-5';
const TIP_SECONDS = 4;

/** One account that the credentials open; a person has one in each organisation. */
export interface Account {
  name?: string;
  avatar_url?: string;
  corp_name?: string;
  next_step?: string;
  auth_key?: string;
}

export type FieldName = 'account' | 'password' | 'phone' | 'smsCode' | 'verifyCode';

/** What an empty field says. */
const MISSING: Record<FieldName, () => string> = {
  account: () => getText('loginPage.missing.account', '请输入账户名或邮箱地址'),
  password: () => getText('loginPage.missing.password', '请输入密码'),
  phone: () => getText('loginPage.missing.phone', '请输入手机号码'),
  smsCode: () => getText('loginPage.missing.code', '请输入验证码'),
  verifyCode: () => getText('loginPage.missing.code', '请输入验证码'),
};

const onlyByScan = (): string =>
  getText('loginPage.onlyByScan', '因为安全限制，当前用户仅支持手机扫码登陆');

const isAutoByDefault = (): boolean =>
  packConfig.isDesktop || location.href.includes('auto_login=1');

/** What the login page knows and does, whichever of its views is shown. */
export class LoginFlow {
  uname = local.get<string>('uname') ?? '';
  /** Until the user types, the password kept for automatic login; the field doesn't show it. */
  upwd = store.action.loginInfo.getPassword() ?? '';
  typedPassword = '';
  isQrMod = local.get<boolean>('isQrMod') ?? packConfig.login.goQR;
  isSmsMod = local.get<boolean>('isSmsMod') ?? settings.firstLoginView !== 'password';
  isAuto = Boolean(this.upwd) || isAutoByDefault();
  isSmsAuto = local.get<boolean>('isSmsAuto') ?? isAutoByDefault();
  serverIp = '';
  submiting = false;
  smsCheckInfo: { phone?: string } | null = null;
  verifyCode = '';
  phone = local.get<string>('phone') ?? '';
  itCode = '+86';
  smsCode = '';
  smsCountDown = 0;
  accounts: Account[] | null = null;
  /** The one of them that is being logged in to. */
  chosen: Account | undefined;
  /** Why the last try failed, beside the fields that it is about; `try` is about none of them. */
  errors: Partial<Record<FieldName | 'try', string>> = {};
  settingIp = false;
  settingPwd = false;

  /** Puts the focus on a field of the view that is shown. */
  focus: (...fields: FieldName[]) => void = () => {};
  #countdown: ReturnType<typeof setInterval> | undefined;
  /**
   * Whether the last try was a login by text message. The user may have turned to another view
   * since.
   */
  #isSmsTry = false;
  readonly #latest = new Latest();

  constructor() {
    makeAutoObservable(this, { focus: false });
    if (!local.get('serverIp')) store.action.loginInfo.setServerIp(packConfig.login.changIpTo);
    this.serverIp = local.get<string>('serverIp') ?? '';
  }

  get isSmsView(): boolean {
    return !this.isQrMod && this.isSmsMod;
  }

  start(): void {
    this.initLoginUI(true);
  }

  stop(): void {
    this.#latest.stop();
    clearInterval(this.#countdown);
  }

  initLoginUI(isFirst = false): void {
    if (this.isSmsView) this.focus(this.phone ? 'smsCode' : 'phone');
    else this.focus(this.uname ? 'password' : 'account');
    const isLeft = session.get('offline') === true;
    if (isFirst && !this.isSmsView && !isLeft && this.uname && this.upwd) void this.onUnameLogin();
  }

  /** Takes what the user typed into a field. */
  set(values: Partial<LoginFlow>): void {
    Object.assign(this, values);
  }

  setPassword(password: string): void {
    this.typedPassword = password;
    this.upwd = password;
  }

  setPhone(phone: string): void {
    this.phone = phone.replace(/\D/g, '');
  }

  /** Begins a try: what the last one said is over. Answers whether the fields are filled in. */
  #begin(fields: Partial<Record<FieldName, string>>): boolean {
    const missing = Object.keys(fields).filter((name) => !fields[name as FieldName]) as FieldName[];
    this.errors = Object.fromEntries(missing.map((name) => [name, MISSING[name]()]));
    if (missing[0]) this.focus(missing[0]);
    return missing.length === 0;
  }

  /** Shows the error at its field, or as a tip if the user has turned to another view. */
  #fail(reason: string, about: FieldName | 'try' = 'try', isSms = this.#isSmsTry): void {
    const isInView = this.accounts || (!this.isQrMod && this.isSmsMod === isSms);
    if (isInView) this.set({ errors: { [about]: reason } });
    else requestTip.show({ errMsg: reason, errStatus: 'error', duration: TIP_SECONDS });
  }

  /** The field whose value the server checked in the last try. */
  get #lastField(): FieldName {
    if (this.#isSmsTry) return 'smsCode';
    return this.smsCheckInfo ? 'verifyCode' : 'password';
  }

  switchLoginMod(): void {
    this.accounts = null;
    this.errors = {};
    this.isQrMod = !this.isQrMod;
    local.set('isQrMod', this.isQrMod);
  }

  setIsSmsMod(isSmsMod: boolean): void {
    this.isSmsMod = isSmsMod;
    this.errors = {};
    local.set('isSmsMod', isSmsMod);
  }

  setIsSmsAuto(isSmsAuto: boolean): void {
    this.isSmsAuto = isSmsAuto;
    local.set('isSmsAuto', isSmsAuto);
  }

  onUnameLogin(): Promise<void> | undefined {
    const { uname: account, upwd: password } = this;
    if (this.submiting || !this.#begin({ account, password })) return undefined;
    return this.verifyAccountsV2({ login_type: '1', account, password });
  }

  onSmsCodeLogin(): Promise<void> | undefined {
    const { phone, itCode: it_code, smsCode: sms_code } = this;
    if (this.submiting || !this.#begin({ phone, smsCode: sms_code })) return undefined;
    return this.verifyAccountsV2({ login_type: '2', phone, it_code, sms_code });
  }

  onSmsCheckLogin(): Promise<void> | undefined {
    const { uname: account, upwd: password, verifyCode: sms_code } = this;
    if (this.submiting || !this.#begin({ verifyCode: sms_code })) return undefined;
    return this.verifyAccountsV2({ login_type: '1', account, password, sms_code });
  }

  async verifyAccountsV2(fields: Record<string, string>): Promise<void> {
    const ip = this.getSvrIp();
    if (!ip) return;
    this.submiting = true;
    this.#isSmsTry = fields.login_type === '2';
    const counts = this.#latest.join();
    const { loginInfo } = store.action;
    if (fields.login_type === '1') {
      const { account } = fields;
      const way = await loginInfo.getWayV2({ ip, login_type: '1', account });
      if (!counts()) return;
      if (way.next_step === ONLY_BY_SCAN) {
        this.setSubmiting(false);
        return this.#fail(onlyByScan(), 'account');
      }
      // A server that has just timed out would not answer the next request either.
      if (isResSuccess(way, TIMED_OUT)) {
        this.setSubmiting(false);
        return this.#onVerified(way);
      }
    }
    const answer = await loginInfo.verifyAccountsV2({ ip, ...fields });
    if (!counts()) return;
    this.setSubmiting(false);
    await this.#onVerified(answer);
  }

  #askForDeviceCode({ datas }: LoginAnswer): void {
    const smsCheckInfo = (datas ?? {}) as { phone?: string };
    this.set({ smsCheckInfo, verifyCode: '', accounts: null, errors: {} });
  }

  async #onVerified(answer: LoginAnswer): Promise<void> {
    if (answer._isNewDevice) return this.#askForDeviceCode(answer);
    const accounts = Array.isArray(answer.datas) ? (answer.datas as Account[]) : [];
    if (!answer._isSuccess || accounts.length === 0) {
      const isUnheard = !answer._isSuccess && !isRefusal(answer);
      const unreached = getText('error.serverError', '连接服务器失败，请检查网络后重试');
      if (isUnheard) return this.#fail(unreached);
      const reason = answer.err_msg || getText('loginPage.verifyFailed', '验证帐号失败');
      this.#fail(reason, this.#lastField);
    } else if (accounts.length === 1) {
      await this.chooseAccount(accounts[0]);
    } else {
      this.set({ accounts });
    }
  }

  async chooseAccount(account: Account | undefined): Promise<void> {
    if (!account) {
      this.#fail(getText('loginPage.accountMissing', '服务端返回账号数据异常'));
      return;
    }
    if (account.next_step !== MAY_LOG_IN) {
      this.#fail(onlyByScan());
      return;
    }
    this.set({ submiting: true, chosen: account, errors: {} });
    // The main frame's conversation list needs the database first, and creating one takes a while.
    void pageDatabase().openDb();
    const isAuto = this.#isSmsTry ? this.isSmsAuto : this.isAuto;
    const { phone, upwd } = this;
    const counts = this.#latest.join();
    const answer = await store.action.loginInfo.login({
      ip: this.serverIp,
      isAuto,
      login_type: '8',
      auth_key: account.auth_key,
      onFailure: (reason) => counts() && this.#fail(reason),
    });
    // By now the main frame has replaced the login page.
    if (answer._isSuccess) {
      if (phone) local.set('phone', phone);
      void store.action.loginInfo.setPassword(isAuto ? upwd : null);
    }
    if (!counts()) return;
    this.setSubmiting(false);
    if (answer._isNewDevice) this.#askForDeviceCode(answer);
  }

  async getLoginCaptcha(): Promise<void> {
    const ip = this.getSvrIp();
    if (!ip || this.smsCountDown > 0) return;
    if (!this.#begin({ phone: this.phone })) return;
    // The countdown starts before the answer, so that a second click sends no second code.
    this.smsCountDownStart();
    const counts = this.#latest.join();
    const request = { action_type: 'login', phone: this.phone, it_code: this.itCode };
    const answer = await store.action.loginInfo.getCaptcha(ip, request);
    if (!counts()) return;
    if (answer._isSuccess) {
      this.focus('smsCode');
      return;
    }
    this.clearScdTimer();
    const reason = answer.err_msg || getText('loginPage.captchaFailed', '获取验证码失败');
    this.#fail(reason, 'phone', true);
  }

  smsCountDownStart(): void {
    clearInterval(this.#countdown);
    this.smsCountDown = COUNTDOWN;
    this.#countdown = setInterval(
      action(() => {
        this.smsCountDown -= 1;
        if (this.smsCountDown <= 0) clearInterval(this.#countdown);
      }),
      1000,
    );
  }

  clearScdTimer(): void {
    clearInterval(this.#countdown);
    this.smsCountDown = 0;
  }

  /** Without an address the user is asked for one. */
  getSvrIp(): string {
    if (!this.serverIp) this.settingIp = true;
    return this.serverIp;
  }

  /** Answers false while the dialog has to stay. */
  saveServerIp(key: string, typed: string): boolean {
    if (key === '-2') return false;
    this.settingIp = false;
    const address = typed.trim().replace(/[/\\]+$/, '');
    if (key === '1' && address) {
      store.action.loginInfo.setServerIp(address);
      this.serverIp = address;
    }
    setTimeout(() => {
      // The user may already be typing in another field.
      if (!(document.activeElement instanceof HTMLInputElement)) this.focus('password');
    }, 300);
    return true;
  }

  setSubmiting = (submiting: boolean): void => {
    runInAction(() => {
      this.submiting = submiting;
    });
  };
}
