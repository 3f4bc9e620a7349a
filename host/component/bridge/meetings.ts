/*
 * Starts calls and outside programs for the main page, and tells the user in a dialog when that
 * fails. `openZoomFull` is the full path: it checks the system and the installation, fetches the
 * user's parameters, merges them with the caller's options and passes the result to `openZoom`.
 * The operations that start a program answer with the string from `runToEnd`, where 'ok' means
 * success.
 */
import { existsSync } from 'node:fs';
import { fill } from '../../../words/fill';
import {
  clientVersion,
  screenSharePathMac,
  screenSharePathWin,
  zoomAppId,
  zoomPath,
} from '../../config';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { type Fields, fields, text } from '../util/read';
import { runToEnd } from '../util/run-program';
import { tell } from '../util/show-dialog';
import { operations, type Sent } from './operations';

/** In-app calls, the outside meeting client and the native screen share. */
export function meetingOperations(main: MainLogic) {
  return operations({
    async createConference(data): Promise<void> {
      const { errCode, errMsg } = await main.appSdk.createConference(data);
      // The failure ends in the dialog: the caller gets no error code back.
      if (errCode !== 0) await tell(failure('callFailed', errMsg));
    },

    /** Lets the main page ask which way the user wants to meet. */
    chooseWinZoomAct(): void {
      void main.appSdk.chooseWinZoomAct();
    },

    async openZoomFull(data): Promise<unknown> {
      // Windows and ARM machines go no further here: the main page asks the user how to meet.
      if (system.isWindows || (await main.bridge.isArm())) return main.bridge.chooseWinZoomAct();
      if (!existsSync(zoomPath)) {
        await tell(words().host.dialog.notYet);
        return undefined;
      }
      const params = await main.appSdk.commonParams({ blind: true, watermark: true });
      if (params.errCode !== 0) {
        await tell(failure('zoomNotReady', params.errMsg));
        return undefined;
      }
      // Waits for `openZoom`, and any answer but 'ok' is shown as the reason for the failure.
      const answer = await main.bridge.openZoom(handOver(fields(data), fields(params.data)));
      if (answer !== 'ok') await tell(failure('zoomFailed', answer));
      return answer;
    },

    /** On macOS. */
    openZoom(data): Promise<string> {
      // `client_ver` comes after the spread, so a caller can't replace it. The options travel as
      // JSON in one argument, and `open` gives what follows `--args` to the program.
      const options = JSON.stringify({ ...fields(data), client_ver: clientVersion });
      return runToEnd('open', [zoomPath, '--args', `-arg=${options}`]);
    },

    /** On Windows; answers when the meeting client ends. */
    openWindowsZoom(data: Sent<{ isJoinZoom: boolean }>): Promise<string> {
      const isJoining = fields(data).isJoinZoom === true;
      return runToEnd(zoomPath, isJoining ? ['-url=zoomlaunch://win.launch'] : []);
    },

    openNativeScreenShare(data): Promise<string> {
      const base64Str = text(fields(data).base64Str);
      return system.isWindows
        ? runToEnd(screenSharePathWin, [base64Str])
        : runToEnd('open', ['-a', screenSharePathMac, '--args', base64Str]);
    },
  });
}

/**
 * Puts the reason into the dialog's sentence, or the text for an unknown reason if `why` is
 * missing or empty.
 */
function failure(what: 'callFailed' | 'zoomNotReady' | 'zoomFailed', why?: string): string {
  const { [what]: text, unknown } = words().host.dialog;
  return fill(text, [why || unknown]);
}

/** What the outside meeting client is told: the caller's options and who the user is. */
function handOver(options: Fields, params: Fields): Fields {
  // Fields named after the spread win over the caller's: options with `appId` '5' and `uid` '9'
  // for user '7' give `app_id` '5' and `uid` '7'. `blind` and `watermark` replace the caller's
  // values only if they are defined.
  const { blind, watermark } = params;
  return {
    ...options,
    app_id: options.appId || options.app_id || zoomAppId,
    uid: params.uid,
    cid: params.cid,
    dev_type: params.devType,
    client_umid: params.clientUmid,
    access_token: params.accessToken,
    user_name: params.name,
    user_email: params.email,
    server_domain: params.hostDomain,
    open_server_domain: params.openDomain,
    permission: params.zoomPermission,
    ...(blind !== undefined && { blind }),
    ...(watermark !== undefined && { watermark }),
  };
}
