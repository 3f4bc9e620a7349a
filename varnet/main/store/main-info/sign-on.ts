/*
 * Fetches what the organisation's apps need to sign the user on: an address, its signature fields,
 * or the authorisation for meetings. All of it starts with the same request to the workbench; for
 * meetings, the params of that answer are then posted to the web server from the login info.
 */
import { reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { getParam } from '../../../shared/values/address';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import { firstAddress } from '../login-info/addresses';

const PATIENCE_MS = 30_000;

type Params = Record<string, unknown>;

/** Signs the user on to the organisation's apps. */
export function signOn(loginInfo: ReadonlyMap<string, unknown>) {
  let meetingAuth: Promise<unknown> | undefined;

  const getAppSsoUrl = (params: Params) => io.workbench.GoGetAppSsoUrl(params);

  async function askMeetingAuth(appid: string): Promise<unknown> {
    const answer = await getAppSsoUrl({ appid });
    // Without params there is nothing to post, so the answer comes back marked as failed, with the
    // reason in its message.
    if (!answer.params) {
      const failed = getText('zoomAccount.signOnFailed', 'Zoom会议SSO失败：');
      return { ...answer, err_code: '-1', err_msg: failed + reasonOf(answer) };
    }
    const server = firstAddress(loginInfo.get('addrConf'), 'web_client');
    return io.fetch(`${server}/rtc/conference/auth/zx_auth`, {
      method: 'POST',
      timeout: PATIENCE_MS,
      isBodyJson: true,
      body: answer.params as Params,
    });
  }

  return {
    getAppSsoUrl,

    getSsoParams: async (appid: string): Promise<Record<string, string | undefined>> => {
      const answer = await getAppSsoUrl({ appid, type: 1, head_action: '' });
      const { msgSignature, timeStamp, nonce, encrypt, secureDomain } = getParam(answer.url ?? '');
      const params = { msgSignature, timeStamp, nonce, encrypt, secureDomain };
      // The fields are returned in both cases, though some may be undefined. Only a failure adds
      // errMsg, so callers can tell the two apart by it.
      if (isResSuccess(answer)) return params;
      const errMsg = String(
        answer.err_msg || answer.res?.err_msg || getText('error.serverFault', '未知的服务端异常'),
      );
      return { ...params, errMsg };
    },

    /** One request at a time, whoever asks. */
    getZoomAuthByAppId: (appid: string): Promise<unknown> => {
      // A call made while a request is running gets the same promise. It is forgotten after
      // success and failure alike, so the next call asks anew.
      meetingAuth ??= askMeetingAuth(appid).finally(() => {
        meetingAuth = undefined;
      });
      return meetingAuth;
    },
  };
}

export type SignOn = ReturnType<typeof signOn>;
