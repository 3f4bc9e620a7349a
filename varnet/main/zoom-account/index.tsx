/*
 * Shows a modal with three views: the start with its join and login buttons, the account with its
 * copy buttons, and the tip for ARM machines. The setZoomModalVisible event opens or hides it;
 * showsArm and then account decide the view. The login button of the start asks for the account,
 * and the one below the account opens the client through the host. Closing only hides the modal,
 * so it opens again on the view where it was left.
 */
import { Button, Modal } from 'component-kit';
import { type ReactNode, useEffect, useState } from 'react';
import settings from '../../../settings.json';
import { useLatest } from '../../shared/answers/latest';
import { getText } from '../../shared/lang';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { inDesktop } from '../desktop';
import { event } from '../event/bus';
import { askForAccount, copy, type ZoomAccount } from './account';
import './zoom-account.css';

/**
 * The one key from the modal that doesn't close it.
 */
const MASK = '-2';
const SHOW_EVENT = 'setZoomModalVisible';

const failed = (): string => getText('zoomAccount.failed', '获取失败');

const Support = () => (
  <a className="panel-link-default" href={`mailto:${settings.supportMail}`}>
    {settings.supportMail}
  </a>
);

interface CopiedProps {
  label: string;
  /**
   * What the button copies. Without it the failure text stands here and there is no button.
   */
  value?: string;
  /** What is shown in its place. */
  shown?: string;
  /**
   * Shown only where value is missing.
   */
  reason?: string;
}

/**
 * What is shown can differ from what is copied: a masked password is still copied as its real
 * text.
 */
function Copied({ label, value, shown = value, reason }: CopiedProps) {
  return (
    <p>
      {label}
      {value ? (
        <>
          <b className="one-line">{shown}</b>
          <button type="button" className="panel-link-default" onClick={() => void copy(value)}>
            {getText('zoomAccount.copy', '复制')}
          </button>
        </>
      ) : (
        <span>
          {failed()}
          {reason && `(${reason})`}
        </span>
      )}
    </p>
  );
}

/** Machines with an ARM processor need another build of the meeting client. */
function ArmTip() {
  const address = settings.meetingClientForArm;
  return (
    <>
      <p className="zoom-arm">
        {getText('zoomAccount.arm', '检测到当前设备是 Apple M1/M2硬件，请从')}
        <a className="panel-link-default" href={address} target="_blank" rel="noreferrer">
          {address}
        </a>
        {getText(
          'zoomAccount.armClient',
          '下载安装专用zoom客户端，以后请使用专用zoom客户端参加会议。',
        )}
      </p>
      <Button type="primary" onClick={() => window.open(address)}>
        {getText('zoomAccount.getClient', '去下载安装')}
      </Button>
    </>
  );
}

function Account({ account, onLogIn }: { account: ZoomAccount; onLogIn: () => void }) {
  // The token is shown with an asterisk for each character, so abc1 becomes ****. The u flag makes
  // an emoji of one code point count once, and the s flag masks line breaks too. Only the email
  // line gives errmsg as its reason.
  const { email, token, capacity, errmsg } = account;
  return (
    <>
      <div className="zoom-account">
        <Copied label={getText('zoomAccount.email', '账号：')} value={email} reason={errmsg} />
        <Copied
          label={getText('zoomAccount.password', '密码：')}
          value={token}
          shown={token?.replace(/./gsu, '*')}
        />
        <p>
          {getText('zoomAccount.capacity', '您的会议房间人数上限：')}
          <span>{capacity ? capacity + getText('zoomAccount.people', '人') : failed()}</span>
        </p>
      </div>
      <Button type="primary" onClick={onLogIn}>
        {getText('zoomAccount.toLogin', '去登录')}
      </Button>
    </>
  );
}

/**
 * The address for feedback is there in both cases; the request to look after the password joins it
 * once there is an account.
 */
function Help({ hasAccount }: { hasAccount: boolean }): ReactNode {
  if (!hasAccount) {
    return (
      <>
        {getText('zoomAccount.help', '问题反馈：')}
        <Support />
      </>
    );
  }
  const care =
    '温馨提示：请妥善保护好您的个人账号密码信息，以免造成相关损失和安全风险问题。 反馈及扩容请邮箱至';
  return (
    <>
      {getText('zoomAccount.care', care)}
      <Support />
      {getText('zoomAccount.careEnd', '进行说明')}
    </>
  );
}

/** The ways into meetings of the outside client, where the host can't open it with the user's account. */
export function ZoomAccountModal() {
  const [visible, setVisible] = useState(false);
  // Undefined before the user asks and also when asking wasn't possible, so the start view stays
  // in both cases.
  const [account, setAccount] = useState<ZoomAccount>();
  // False until the host has answered, and for any answer other than true.
  const [isArm, setArm] = useState(false);
  const [showsArm, setShowsArm] = useState(false);
  // Kept apart from accounts, so that asking for the account can't displace the pending answer
  // about the machine.
  const machine = useLatest();
  const accounts = useLatest();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the machine stays what it is
  useEffect(() => {
    // The value sent with the event becomes visible. React keeps setVisible the same between
    // renders, so off() removes the very function that on() added.
    event.on(SHOW_EVENT, setVisible);
    void inDesktop((host) => machine.use(host.isArm(), (answer) => setArm(answer === true)));
    return () => event.off(SHOW_EVENT, setVisible);
  }, []);

  // On ARM machines nothing is opened and the tip takes the place of the view. Elsewhere joining
  // hides the modal, while logging in leaves it open, so the account can still be copied into the
  // client.
  const start = (options?: { isJoinZoom: true }): void => {
    if (isArm) {
      setShowsArm(true);
      return;
    }
    void inDesktop((host) => host.openWindowsZoom(options));
    if (options) setVisible(false);
  };
  // Goes back one step at a time: from a tip opened over the account, the first click leads to the
  // account and the second to the start.
  const goBack = () => (showsArm ? setShowsArm(false) : setAccount(undefined));
  const title = getText('zoomAccount.title', '视频会议');
  return (
    <Modal
      visible={visible}
      className="windows-zoom-modal"
      title={title}
      btn={null}
      onClickKey={(key) => {
        if (key !== MASK) setVisible(false);
      }}
    >
      <h2>
        <SvgIcon type="iconshipin" />
        {title}
      </h2>
      {showsArm && <ArmTip />}
      {!showsArm && account && <Account account={account} onLogIn={() => start()} />}
      {!showsArm && !account && (
        <div className="zoom-start">
          <Button type="primary" onClick={() => start({ isJoinZoom: true })}>
            {getText('zoomAccount.join', '加入会议')}
          </Button>
          <Button onClick={() => void accounts.use(askForAccount(), setAccount)}>
            {getText('zoomAccount.login', '登录')}
          </Button>
        </div>
      )}
      <p className="zoom-help">
        <Help hasAccount={account !== undefined} />
      </p>
      {(showsArm || account) && (
        <button type="button" className="panel-link-default" onClick={goBack}>
          {getText('zoomAccount.back', '返回')}
        </button>
      )}
    </Modal>
  );
}
