/*
 * Draws the QR code, fetches and stops it through `io`, and completes the login once a phone has
 * confirmed it. `loginQR` fills the session first and settles the login promise afterwards, so
 * those who wait find the record ready.
 */
import { action } from 'mobx';
import type clientIdentity from '../../../shared/app-config';
import { io } from '../../io';
import type { StoreState } from '..';
import type { MainInfoAction } from '../main-info';
import type { LoginAnswer } from './answer';
import type { Fill } from './fill';

/** The way in with a phone that reads a code from the screen. */
export function qrCode(
  { loginInfo: { loginInfo } }: Pick<StoreState, 'loginInfo'>,
  mainInfo: MainInfoAction,
  fill: Fill,
) {
  return {
    createQrcodeByStr: action(
      '生成二维码图片DataUrl',
      (text: string, size = 20, margin = 30): string =>
        io.login.createQrcodeByStr(text, size, margin),
    ),

    getQRCode: action('获取二维码', (device: typeof clientIdentity & { ip: string }) =>
      io.login.GoGetQRcode(device),
    ),

    stopQRCode: (): void => io.login.stopQRcode(),

    loginQR: action('二维码登录', (answer: LoginAnswer, isAuto: boolean) => {
      const { account } = (answer.user_info ?? {}) as { account?: string };
      // An answer without an account isn't a finished login: the session stays as it is and the
      // promise pending.
      if (!account) return;
      answer._nextAutoLogin = isAuto;
      fill(answer);
      mainInfo._loginPromiseResolve?.(loginInfo);
    }),
  };
}
