import { tokenCodes } from '../../../helpers/err-code';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { geData } from '../../data-handle/main';

const MIN_SECONDS = 1200;
const REFRESH_PART = 0.3;

const secondsLeft = () => (Number(geData.tokenData?.expire_time) || 0) - geData.server_time;

/** Does the stored token belong to this user, with time enough left to log on with it? */
export const canReuseToken = (uid: unknown): boolean =>
  geData.tokenData?.uid === uid && secondsLeft() >= MIN_SECONDS;

export const isTokenRunningOut = (): boolean =>
  secondsLeft() < REFRESH_PART * Number(geData.tokenData?.expire_dur);

export function storeToken(answer: Rec): Rec {
  const now = geData.server_time;
  geData.tokenData = answer;
  return Object.assign(answer, { expire_dur: Number(answer.expire_time) - now, _refSrvTs: now });
}

/** Lets the stored token expire when an answer says that it is invalid, and tells whether it does. */
export function clearTokenExpTs(answer: Rec): boolean {
  if (!tokenCodes.some((code) => isSuccess(answer, code))) return false;
  geData.tokenData ??= {};
  geData.tokenData.expire_time = 0;
  return true;
}

/** The caller's refresh token is worth nothing once the one that came after it was used. */
export function withNewestToken(fields: Rec): Rec {
  const { uid, refresh_token } = geData.tokenData ?? {};
  return refresh_token && uid === fields.uid ? { ...fields, refresh_token } : fields;
}
