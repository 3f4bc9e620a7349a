/*
 * Answers requests for the user's login details and for watermark images. Each action returns
 * `done` with its result under `data`. The details are read from the page at every call, so they
 * are those of the moment and not of the time when the module was loaded.
 */
import clientIdentity, { getTransId } from '../../../shared/app-config';
import { loginAddress, loginText, mainState } from '../../../shared/page';
import { list, record } from '../../../shared/values/read';
import {
  getDarkWatermarkBase64Data,
  getWatermarkBase64Data,
} from '../../../shared/widgets/watermark-helpers';
import { done, type PageActions } from '../answer';

/** Who is logged in, for programs that act in the user's name. */
function commonParams(wanted?: unknown) {
  const { blind, watermark } = record(wanted);
  // A watermark is fetched just when the request names it, as the other callers have no use for
  // the image.
  const dark = blind ? getDarkWatermarkBase64Data() : '';
  const visible = watermark ? getWatermarkBase64Data() : '';
  const groups = list(mainState()?.loginInfo.loginInfo.get('groupInfo'));
  // Spreading an empty string adds no key. A request with `watermark` alone therefore gets no
  // `blind` at all, instead of an empty one.
  return {
    uid: loginText('uid'),
    cid: loginText('cid'),
    name: loginText('name'),
    email: loginText('email'),
    gender: loginText('gender'),
    avatarUrl: loginText('avatarUrl'),
    cids: groups.map((group) => record(group).cid),
    accessToken: loginText('token'),
    transId: getTransId(),
    devType: clientIdentity.dev_type,
    clientUmid: clientIdentity.client_umid,
    hostDomain: loginAddress('web_client'),
    openDomain: loginAddress('web_open'),
    zoomPermission: window.__zxAwakeMacZoomPermission ? 1 : 0,
    ...(dark && { blind: dark }),
    ...(visible && { watermark: visible }),
  };
}

export const accountActions: PageActions = {
  commonParams: (wanted) => ({ ...done, data: commonParams(wanted) }),
  getWatermarkBase64Data: () => ({ ...done, data: getWatermarkBase64Data() }),
  getDarkWatermarkBase64Data: () => ({ ...done, data: getDarkWatermarkBase64Data() }),
};
